export type AnalyticsEvent = [
  /** The name of the event, for example "readerSettings". The other values describe it. */
  category: string,
  action?: string,
  label?: string | number,
  value?: string | number,
]

/** Sends events to an analytics service. There is one for web pages and one for phones. */
export interface AnalyticsTransport {
  start(): void
  sendEvent(...event: AnalyticsEvent): void
  sendPageView(path: string, title: string): void
}
