import { navigateToMiniProgram, openAppOrStore } from '@/common/util/otherApps'
import { navigateTo, readAddress, switchTab } from '@/platform/pageStack'
import { $config, $Router } from '@/services'
import { readObject } from '@/subjects/messages/cards/target'
import { pagePaths } from '@contract/pages'
import type { IndicatorRow } from '@contract/partners/accounts'

/** Leads to where an indicator is worked on: a page of this app, of the mini program, or another app. */
export async function openProgram({ go_to_program: program, year_month }: IndicatorRow) {
  const described = readObject(program)
  if (described?.type === 'wechart') {
    return navigateToMiniProgram({ appId: $config.miniProgramId, path: `${described.path}` })
  }
  if (described) return openAppOrStore(described)
  const { path, params } = readAddress(program)
  if (path === pagePaths.get('circleFriendList') && params.circleType === '1')
    return $Router.push({ name: 'circleFriendList', params: { circleType: 1, month: year_month } })
  return switchTab(program) || navigateTo(program)
}
