import { computed } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { storage } from '@/platform/storage'
import { $http, $config } from '@/services'
import type { CustomerTag } from '@contract/customers/customers'

declare module '@/platform/storage' {
  interface StoredValues {
    /** The catalogue as it was last, as JSON. */
    allTagsList: string
  }
}

/** The platform sorts customers by these itself. */
const hidden = '客户类别'

export function groupsOf(catalogue: readonly CustomerTag[]) {
  const names = [...new Set(catalogue.map(({ info }) => info))].filter((name) => name !== hidden)
  return names.map((name) => ({
    name,
    choices: catalogue.filter(({ info }) => info === name).map((tag) => ({ value: `${tag.id}`, text: tag.name })),
  }))
}

/** What the chosen tags are called. Of those that are no longer in the catalogue the customer's record knows the names. */
export function namesOf(
  chosen: readonly string[],
  catalogue: readonly CustomerTag[],
  had: readonly string[],
  hadNames: readonly string[],
) {
  // Ids have more digits than a number can hold, so they are only ever texts.
  const names = new Map(had.length === hadNames.length ? had.map((id, at) => [`${id}`, hadNames[at]!]) : [])
  catalogue.forEach(({ id, name }) => names.set(`${id}`, name))
  return chosen.map((id) => names.get(`${id}`)).filter((name): name is string => !!name?.trim())
}

function keptCatalogue(): CustomerTag[] {
  try {
    const kept = storage.get('allTagsList')
    const { oldTagsList } = (typeof kept === 'string' ? JSON.parse(kept) : kept) ?? {}
    return Array.isArray(oldTagsList) ? oldTagsList : []
  } catch {
    return []
  }
}

/** The tags there are: at once as the phone knows them, and then as they are now. */
export function useCatalogue() {
  const kept = keptCatalogue()
  const { result, status, load } = useAnswer(async () => {
    const answer = await $http.get('/tarvoPartner/public/assetsAnalysis/getCustomerLabel', {
      companyOfficeId: $config.companyOfficeId,
    })
    if (answer.success) {
      const tagsList = groupsOf(answer.result)
      storage.set('allTagsList', JSON.stringify({ oldTagsList: answer.result, tagsList }))
    }
    return answer
  })
  return { catalogue: computed(() => result.value ?? kept), status, load }
}
