/*
 * Lets scripts hide and show fields by changing their descriptions in place. Names are split into
 * a list, fields are matched against it, and the change depends on the sheet: an embedded one
 * swaps the control kind, others set the width to 0. What was there before is kept on the field
 * itself, so hiding has to come before showing can restore it.
 */
import type { ControlKind, FormField } from '@contract/forms/descriptions'
import type { SheetDifferences } from '../differences'
import { isUpload } from '../fieldValues'

/** A field remembers what it was before a script hid it. */
interface ChangedField extends FormField {
  oldInputWidth?: number
  oldDictObjectControlTypeName?: ControlKind
}

const wholeWidth = 24

/**
 * Null or undefined gives an empty list; spaces around commas are kept.
 */
export const namesIn = (names: unknown) => `${(names as string | undefined) ?? ''}`.split(',').filter(Boolean)

export function setKind(field: FormField, kind: ControlKind) {
  field.dictObjectControlTypeName = kind
  field.dictObjectControlTypeId = kind
}

/** Fields are named by their code; those without one by their label, or by the folder of their files. */
export function isNamed(field: FormField, names: string[], view: 'edit' | 'detail') {
  // In the detail view a field `x_name` also answers to `x`.
  const { attributeCode: code, showName, inputValueRange: folder = '' } = field
  if (!code) return names.includes(showName) || (isUpload(field) && names.includes(folder))
  const also = view === 'detail' ? [code.replace('_name', ''), code.replace('officeName', 'office_id')] : []
  return [code, ...also].some((one) => names.includes(one))
}

function hide(field: ChangedField, { embedded }: SheetDifferences) {
  if (!embedded) {
    // Hiding twice must not overwrite the remembered width with 0.
    if (field.inputWidth === 0) return
    field.oldInputWidth = field.inputWidth ?? wholeWidth
    field.inputWidth = 0
  } else if (field.dictObjectControlTypeName !== 'hidden') {
    field.oldDictObjectControlTypeName = field.dictObjectControlTypeName
    setKind(field, 'hidden')
  }
}

function show(field: ChangedField, { embedded }: SheetDifferences) {
  // A field whose width was 0 from the start has nothing remembered and stays hidden.
  if (!embedded && field.oldInputWidth) field.inputWidth = field.oldInputWidth
  if (embedded && field.dictObjectControlTypeName === 'hidden')
    setKind(field, field.oldDictObjectControlTypeName ?? 'input')
}

/**
 * Any mode other than 'show' hides, even undefined.
 */
export const hideOrShow = (field: FormField, mode: unknown, differences: SheetDifferences) =>
  mode === 'show' ? show(field, differences) : hide(field, differences)
