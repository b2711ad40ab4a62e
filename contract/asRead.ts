/** Goes along with whatever changes a record that others change too: the `version` of it that the page has read. */
export interface AsRead {
  version?: number
}
