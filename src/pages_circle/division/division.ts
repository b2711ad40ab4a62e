import { levelName, partnerLevels } from '@contract/partners/accounts'
import type { TeamGroup, TeamGroupMember } from '@contract/partners/divisions'

type Of<Record> = Partial<Record> | undefined

/** A division without a level is one of the lower. */
export const levelOf = (division: Of<TeamGroup>) => Number(division?.team_level ?? partnerLevels.supervisor)
export const isManagers = (division: Of<TeamGroup>) => levelOf(division) === partnerLevels.manager

export const divisionLevel = (division: Of<TeamGroup>) =>
  `${levelOf(division) === partnerLevels.supervisor ? '主管' : '经理'}级别`
export const memberLevel = ({ team_level, has_ended }: Partial<TeamGroupMember>) =>
  `${levelName(team_level)}级合伙人${has_ended ? '（已到期）' : ''}`

/** Managers look at what members sell, supervisors at the customers they win. */
export const figuresOf = (member: TeamGroupMember, ofManagers: boolean) =>
  ofManagers
    ? [
        { label: '本月业绩', value: `${member.performance}` },
        { label: '上月业绩', value: `${member.last_performance}` },
        { label: '指标完成进度', value: `${member.completion_rate || 0}%` },
      ]
    : [
        { label: '本月新增Lv2客户数', value: `${member.worker_lv2_count || 0}` },
        { label: '指标完成进度', value: `${member.completion_rate || 0}%` },
      ]

/** Where somebody stands among the members, counted from 1; nowhere: 0. */
export const placeOf = (members: readonly TeamGroupMember[], staffId: unknown) =>
  staffId ? members.findIndex(({ worker_user_id }) => `${worker_user_id}` === `${staffId}`) + 1 : 0
