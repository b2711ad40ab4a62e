/** The talent of the example. */
export const sample = {
  name: '林小满',
  hours: '10:00-13:00',
  skills: '会拍摄和剪辑短视频，能写图文笔记',
  skill: '英语四级',
  school: '河南大学 · 市场营销',
  strengths: '做过两年新媒体运营，拍过三十多家门店的探店视频。沟通及时，按时交稿，愿意根据反馈反复修改。',
}
