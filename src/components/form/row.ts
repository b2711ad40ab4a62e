/** What every row of a form can be told. */
export interface RowProps {
  label: string
  /** The field of the form, for its problem. */
  name?: string
  required?: boolean
  hint?: string
  problem?: string
}

/** The part of it that a row hands on to `FormRow`. */
export const rowOf = ({ label, name, required, hint, problem }: RowProps): RowProps => ({
  label,
  name,
  required,
  hint,
  problem,
})

export interface PickRowProps extends RowProps {
  placeholder?: string
  disabled?: boolean
}

/** The same for `PickRow`. */
export const pickRowOf = (props: PickRowProps): PickRowProps => ({
  ...rowOf(props),
  placeholder: props.placeholder,
  disabled: props.disabled,
})
