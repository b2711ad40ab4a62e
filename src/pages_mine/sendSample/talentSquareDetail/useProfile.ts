import { computed, ref } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { useSubmit } from '@/common/use/useSubmit'
import { isEmpty } from '@/common/util/empty'
import { emit } from '@/platform/events'
import { showModal } from '@/platform/overlay'
import { $http, $tool } from '@/services'
import { offerService } from '@/subjects/distribution/offerService'
import { expertSources, cooperation } from '@contract/distribution/experts'
import { joined as joinedMessage, noJoinsLeft, searchStates } from '@contract/distribution/profiles'

export interface Opened {
  id?: string
  /** The first for somebody in the caller's book. */
  pagesType?: '达人信息' | '达人广场'
  source?: string
}

/** An influencer's profile, and how the agent puts them into the book. */
export function useProfile({ id = '', pagesType, source: given }: Opened) {
  const source = isEmpty(given) ? '' : given!
  const isOwn = pagesType === '达人信息'
  /** In the caller's book. The contacts come with the next record. */
  const isMine = ref(isOwn)
  const hasJoined = ref(false)

  const {
    result: profile,
    status,
    load,
  } = useAnswer(() => $http.get('/distribution/allExperts/details', { id, type: isMine.value ? '' : 1, source }))
  void load()
  /** The server tells them only to the agent who has joined the influencer, whatever this page was opened for. */
  const knowsContacts = computed(
    () => isOwn || !!profile.value?.expert_phone_number || !!profile.value?.celebrity_wechat || hasJoined.value,
  )
  const canJoin = computed(
    () => !!profile.value && !isMine.value && Number(profile.value.collaboration_status) !== cooperation.running,
  )

  const lacksContacts = () => profile.value?.has_contacts === false

  async function fetchContacts() {
    const { platform, daren_account: platform_number } = profile.value!
    const wish = { platform, platform_number, state: searchStates.contacts }
    const { success } = await $http.post('/expert/search/record', wish)
    if (success) $tool.toast('正在获取达人联系信息，请等待2分钟')
  }

  /** Asks whether it is worth one of the day's chances. */
  async function isWanted() {
    const [most, used] = [await $http.get('/distribution/getNum'), await $http.get('/distribution/experts/num')]
    if (!most.success || !used.success) return false
    const left = Number(most.result) - Number(used.result)
    if (left <= 0) {
      const content = noJoinsLeft(Number(most.result))
      if (Number(most.result)) await showModal({ content, showCancel: false, confirmText: '知道啦~' })
      else await offerService(content)
      return false
    }
    const { confirm } = await showModal({
      title: '是否确认加入【我的达人】？',
      content: lacksContacts()
        ? `平台暂时没有这位达人的联系方式，加入后客服会为您查找，结果会通知您。每日共有${most.result}次机会，今日还可以查看${left}个。`
        : `加入即可查看达人联系信息，每日共有${most.result}次机会，今日还可以查看${left}个。`,
      confirmText: '确认',
    })
    return confirm
  }

  async function add() {
    const lacked = lacksContacts()
    const { code, message } = await $http.post('/distribution/join/talent', { id, source })
    if (code !== 200 || message !== joinedMessage) {
      if (code === 400) void offerService(message)
      // Somebody else may have been quicker.
      wanted = false
      void load()
      return false
    }
    $tool.toast('已添加')
    emit('delItem', id)
    isMine.value = true
    void load().then(() => (hasJoined.value = true))
    if (Number(source) === expertSources.search || lacked) void fetchContacts().catch(() => {})
    return true
  }

  /** Confirmed. As long as nobody has answered, it may have taken the day's last chance, and is only asked for again. */
  let wanted = false
  const { busy, submit: join } = useSubmit(
    async () => {
      wanted ||= await isWanted()
      return wanted && add()
    },
    { repeat: () => wanted && add() },
  )

  return { profile, status, load, knowsContacts, canJoin, busy, join }
}
