/** What every row of a form can be told; a row hands it on to `FormRow`. */
export interface RowProps {
  label: string
  /** The field of the form, for its problem. */
  name?: string
  required?: boolean
  hint?: string
  problem?: string
}
