import { ref } from 'vue'
import { isSignedIn } from '@/common/service/guest'
import { onShow } from '@/platform/page'
import { staffInfo } from '@/store'
import { renewStaff } from '@/store/staff'

/**
 * 1 until the talent has handed in their first work for goods, as no guest has, then 0: other prices hold from then on.
 */
export function useNewcomer() {
  const read = () => (isSignedIn() ? staffInfo()?.is_it_a_new_user : 1)
  const isNew = ref(read())
  onShow(async () => {
    if (isSignedIn()) await renewStaff()
    isNew.value = read()
  })
  return isNew
}
