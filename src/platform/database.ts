import { facility } from './facility'

export type Row = Record<string, unknown>

/** An open SQL database on the phone. Values reach it as parameters, one for each "?" of the statement. */
export interface Database {
  execute(statement: string, values?: string[]): Promise<unknown>
  select(statement: string, values?: string[]): Promise<Row[]>
  isOpen(): boolean
  close(): Promise<void>
}

interface Databases {
  /** Makes the file when it is missing. */
  openDatabase(name: string, path: string): Promise<Database>
}

/** Browsers have no SQL engine, and bringing one along would cost more than the whole first screen. */
export const { openDatabase, provide: provideDatabase } = facility<Databases>({
  openDatabase: () => Promise.reject(new Error('This device has no SQL database')),
})
