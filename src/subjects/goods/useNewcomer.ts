import { ref } from 'vue'
import { isSignedIn } from '@/common/service/guest'
import { onShow } from '@/platform/page'
import { staffInfo } from '@/store'
import { renewStaff } from '@/store/staff'

/**
 * 1 while the next work for goods would be paid as a talent's first, as it is for guests. One piece of work has that price.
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
