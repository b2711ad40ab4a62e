import { watch, type Ref } from 'vue'
import { $message } from '../service/message'

/**
 * For a dialog about a record: closes it, with a word why, once the record no longer is what the dialog shows. Otherwise
 * it would offer what the server refuses.
 */
export const closeOnChange = (shown: Ref<boolean>, hasChanged: () => boolean) =>
  watch(
    () => shown.value && hasChanged(),
    (changed) => {
      if (!changed) return
      shown.value = false
      $message.toast('内容刚刚有更新，请核对后再操作', 2)
    },
  )
