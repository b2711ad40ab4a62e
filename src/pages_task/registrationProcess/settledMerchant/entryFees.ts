/*
 * Loads the fee settings once at the call and returns a lookup by kind of entry.
 */
import { records } from '@/common/service/records'
import { useAnswer } from '@/common/use/useAnswer'
import { entryFeeKey, entryFeeSetting, usualEntryFees } from '@contract/merchants'

/** What entering costs a person (0) and a company (1), in yuan. */
export function useEntryFees() {
  const { result: rows, load } = useAnswer(() => records('XMPZ').list(entryFeeSetting))
  void load()
  return (entryType: unknown) => {
    const key = entryFeeKey(entryType)
    // Before the rows arrive, or when none has this key, the usual fee is given.
    return rows.value?.find(({ config_key }) => config_key === key)?.config_value ?? usualEntryFees[key]
  }
}
