import { computed, ref } from 'vue'
import { $config } from '@/services'
import { staffInfo } from '@/store'
import { renewStaff } from '@/store/staff'

/** Leads to the registration with the code of whoever invites. */
export const invitationLink = (code: string) => `${$config.invitationUrl}?code=${code}`

/** The code by which whoever is signed in invites others, and the link with it. */
export function useInvitation() {
  const code = ref(staffInfo()?.invitation_code ?? '')
  const status = ref<'loading' | 'failed'>('loading')
  async function load() {
    status.value = 'loading'
    await renewStaff().catch(() => {})
    code.value = staffInfo()?.invitation_code ?? ''
    status.value = 'failed'
  }
  if (!code.value) void load()
  return { code, link: computed(() => code.value && invitationLink(code.value)), status, load }
}
