/** The points scheme before it has begun: what its pages show is an example. */
export const ranks = ['一级宇航员', '二级宇航员', '三级宇航员', '四级宇航员', '五级宇航员'].map((name, at) => ({
  name,
  picture: `/static/images/space/personal/user-level-vip${at + 1}.png`,
  ...[
    { ground: '#eef1f6', ink: '#5b6b86' },
    { ground: '#e9f6ee', ink: '#2f8a52' },
    { ground: '#fff4de', ink: '#b3760c' },
    { ground: '#ffece3', ink: '#d0501a' },
    { ground: '#efe9fd', ink: '#6a4bc4' },
  ][at]!,
}))

/**
 * `current` is the part of `total` reached so far, 400 of 1000 for instance, and stays below it in
 * each entry. These are constants: nothing here updates them.
 */
export const listData = [
  { title: '日常活跃', description: '每日登录', current: 0, total: 30 },
  { title: '消费购物', description: '每消费20元', current: 10, total: 1000 },
  { title: '参与抽奖', description: '参与一次抽奖', current: 0, total: 30 },
  { title: '完成任务', description: '完成一个任务', current: 400, total: 1000 },
  { title: '发布匿名吐槽', description: '发布匿名吐槽', current: 0, total: 30 },
  { title: '发布寻友去嗨', description: '发布寻友去嗨', current: 30, total: 200 },
]

/**
 * The callback builds a new object for each place, so the six are separate but equal; no field can
 * serve as a unique key in a list.
 */
export const received = Array.from({ length: 6 }, () => ({
  title: '参与抽奖',
  time: '2023-02-01 16:32:52',
  num: 1,
  points: 9999,
}))
