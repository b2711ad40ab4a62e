import { ref } from 'vue'
import { onShow } from '@/platform/page'
import { staffInfo } from '@/store'
import { renewStaff } from '@/store/staff'

/** 1 until the talent has handed in their first work for goods, then 0: other prices hold from then on. */
export function useNewcomer() {
  const isNew = ref(staffInfo()?.is_it_a_new_user)
  onShow(async () => {
    await renewStaff()
    isNew.value = staffInfo()?.is_it_a_new_user
  })
  return isNew
}
