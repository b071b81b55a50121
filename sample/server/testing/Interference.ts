/** What a test does to the answers of all requests whose address holds a text. */
export interface Interference {
  address: string
  /** How many requests it meets; without it every one. */
  times?: number
  /** Waits so many ms before the request is looked at. */
  delay?: number
  /** Keeps the request waiting until the interference is taken back. */
  hold?: boolean
  /** Answers this instead. */
  answer?: { status?: number; body?: unknown }
  /** Only so many bytes of the answer arrive, as if the file were shorter. */
  cutTo?: number
  /** The request is carried out, but its answer never arrives. */
  lose?: boolean
  /** Gives the whole file where a part was asked for. */
  ignoreRange?: boolean
}

/** A request that reached the server. */
export interface SeenRequest {
  method: string
  address: string
  body: string
}
