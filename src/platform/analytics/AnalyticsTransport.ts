export type AnalyticsEvent = [
  category: string,
  action?: string,
  label?: string | number,
  value?: string | number,
]

export interface AnalyticsTransport {
  start(): void
  sendEvent(...event: AnalyticsEvent): void
  sendPageView(path: string, title: string): void
}
