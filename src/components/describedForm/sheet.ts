import { inject, provide, type InjectionKey } from 'vue'
import { $message } from '@/services'
import { byOpening, useBehaviour } from './behaviour'
import { useChildTables } from './childTables'
import type { SheetDifferences } from './differences'
import { isEmpty } from '@/common/util/empty'
import type { FormField } from '@contract/forms/descriptions'
import { useScripts } from './scripts/useScripts'
import { useSheetState, type Opening } from './state'

export type Sheet = ReturnType<typeof useSheet>
const sheetKey: InjectionKey<Sheet> = Symbol('sheet')
/** The sheet that a row of a described form belongs to. */
export const useSheetAround = () => inject(sheetKey)!

/**
 * One opening of a described form, with everything its rows need. `again` opens another one, when this one has begun
 * with what had been sent already.
 */
export function useSheet(opening: Opening, differences: SheetDifferences, back: () => void, again = () => {}) {
  const state = useSheetState(opening, differences)
  const behaviour = useBehaviour(state, (field, cause) => scripts.runField(field, cause))
  const childTables = useChildTables(state, behaviour.changeInput)
  const scripts = useScripts(state, behaviour, back)
  scripts.prepare()

  async function runOpeningScripts() {
    // Fields that it hides are never seen.
    if (state.view === 'edit') return scripts.runTable()
    const isFilled = ({ attributeCode }: FormField) => !isEmpty(state.values[attributeCode])
    if (differences.readingScripts)
      state.fields.value.filter(isFilled).forEach((field) => scripts.runField(field, byOpening, 'detail'))
  }

  /** Step by step; answers with the record when there was one to read. */
  async function open() {
    $message.loading()
    try {
      const read = state.isStored.value ? await state.getQueryById() : undefined
      if (!state.isStored.value && state.view === 'edit') {
        if (await state.hasArrived()) {
          state.forget()
          return again()
        }
        await state.reserveId()
      }
      await Promise.all([childTables.loadChildTables(), state.view === 'edit' && behaviour.begin()])
      await runOpeningScripts()
      return read
    } finally {
      $message.loaded()
    }
  }

  const sheet = { ...state, ...childTables, ...behaviour, ...scripts, open }
  provide(sheetKey, sheet)
  return sheet
}
