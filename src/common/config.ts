import { shallowReactive } from 'vue'

const from = (name: string, otherwise: string): string => import.meta.env[name] ?? otherwise

const sampleVideos = [
  ...['coffee', 'storefront', 'camera', 'gift', 'palette', 'microphone'].map((name) => `lessons/${name}`),
  ...[1, 2, 3, 4, 5, 6].map((at) => `clips/clip${at}`),
]
  .map((file) => `/static/images/samples/${file}.mp4`)
  .join()

/** Where the app finds its servers, and what its operator may change without touching the code. */
export const $config = shallowReactive({
  /** Main back end. */
  apiUrl: from('VITE_API_URL', '/api'),
  /** Partner back end. */
  apiUrlZOR: from('VITE_API_URL_PARTNER', '/partner'),
  /** Statistics and distribution back end. */
  apiUrlTQ: from('VITE_API_URL_STATS', '/stats'),
  /** Host of relative file addresses. */
  staticDomainURL: from('VITE_STATIC_URL', '/files'),
  /** Host of icons. */
  fileUrl: from('VITE_ICON_URL', ''),
  /** Storage service: where files go up, and where they are read. The test set-up has its own. */
  uploadUrl: from('VITE_UPLOAD_URL', '/upload'),
  fileHost: from('VITE_FILE_HOST', `${globalThis.location?.origin ?? ''}/files/`),
  uploadUrlTest: from('VITE_UPLOAD_URL_TEST', '/upload'),
  fileHostTest: from('VITE_FILE_HOST_TEST', `${globalThis.location?.origin ?? ''}/files/`),
  /** The large pictures of the home tab. */
  homeHeader: from('VITE_HOME_HEADER', '/static/homeIndex/header.png'),
  homeBanner: from('VITE_HOME_BANNER', '/static/homeIndex/banner.png'),
  /** The address scheme by which outside apps come back to this one. */
  appScheme: from('VITE_APP_SCHEME', 'tarvo'),
  /** Customer-service hotline, until the servers name another one. */
  hotline: from('VITE_HOTLINE', '400-000-2026'),
  /** The job of the server that brings the agents' queues up to date. */
  queueJob: from('VITE_QUEUE_JOB', '1694282280448483330'),
  /** Staff id of the account that app markets use for their review. */
  reviewStaffId: from('VITE_REVIEW_STAFF_ID', ''),
  /** WeChat ids of the platform's own mini program and of its goods shop. */
  miniProgramId: from('VITE_MINI_PROGRAM_ID', 'tarvo-platform'),
  miniProgramName: from('VITE_MINI_PROGRAM_NAME', 'Tarvo小程序'),
  goodsShopMiniProgramId: from('VITE_GOODS_SHOP_MINI_PROGRAM_ID', 'tarvo-goods-shop'),
  /** The mini program with the articles, and with the goods that stand beside them. */
  articleMiniProgramId: from('VITE_ARTICLE_MINI_PROGRAM_ID', 'tarvo-goods-shop'),
  /** The mini program in which others accept to sell for a store. */
  storeInvitationMiniProgramId: from('VITE_STORE_INVITATION_MINI_PROGRAM_ID', 'tarvo-goods-shop'),
  /** What opens instead of the mini program where there is none. */
  goodsShopUrl: from('VITE_GOODS_SHOP_URL', 'https://shop.tarvo.example'),
  /** What the goods shop is called. */
  goodsShopName: from('VITE_GOODS_SHOP_NAME', '好物商城'),
  /** The videos of the demonstration, comma-joined. */
  sampleVideos: from('VITE_SAMPLE_VIDEOS', sampleVideos),
  /** The goods of the WeChat shop that stand beside articles which name none. */
  articleGoods: from('VITE_ARTICLE_GOODS', '1780000000000071001'),
  /** Stands for the author of a course who has no picture. */
  courseAuthorPicture: from('VITE_COURSE_AUTHOR_PICTURE', '/static/images/login/logo.png'),
  /** What stands before the name of the shop's own goods. */
  ownGoodsLabel: from('VITE_OWN_GOODS_LABEL', 'zu自营'),
  /** Where the app is installed from: the App Store, and the market of an Android phone. */
  appStoreUrl: from('VITE_APP_STORE_URL', ''),
  appMarketUrl: from('VITE_APP_MARKET_URL', ''),
  /** The service that names the place of a position, and the key by which it knows this app. */
  geocoderUrl: from('VITE_GEOCODER_URL', '/geocoder'),
  geocoderKey: from('VITE_GEOCODER_KEY', ''),
  /** Places that the service doesn't know: `[{ "longitude": [113.1, 113.2], "latitude": [34.1, 34.2], "address": "…" }]`. */
  knownAreas: from('VITE_KNOWN_AREAS', '[]'),
  /** What an invitation leads to; the user's code is added. */
  invitationUrl: from('VITE_INVITATION_URL', `${globalThis.location?.origin ?? ''}/pages_mine/login/register`),
  /** The picture on the card of a shared invitation. */
  invitationPicture: from('VITE_INVITATION_PICTURE', '/static/images/login/logo.png'),
  /** The course that explains how to get the code of an enterprise WeChat contact card. */
  contactCodeCourse: from('VITE_CONTACT_CODE_COURSE', '1987076502525411330'),
  /** The office whose tags customers are sorted by. */
  companyOfficeId: from('VITE_COMPANY_OFFICE_ID', ''),
  /** The courses that explain how to invite others, and how a commission grows tenfold. */
  howToInviteCourse: from('VITE_HOW_TO_INVITE_COURSE', '1987076502525411331'),
  tenfoldCourse: from('VITE_TENFOLD_COURSE', '1987076502525411332'),
  /** How the QR codes begin that lead to a person and to a group of WeChat, several joined by ",". */
  contactCodePrefixes: from('VITE_CONTACT_CODE_PREFIXES', 'https://u.wechat.com/,https://work.weixin.qq.com/'),
  groupCodePrefixes: from('VITE_GROUP_CODE_PREFIXES', 'https://weixin.qq.com/,https://work.weixin.qq.com/'),
  /** What a new division looks like until it has a picture of its own. */
  divisionAvatar: from('VITE_DIVISION_AVATAR', '/static/images/pages_circle/division_avatar.png'),
  /** How the address behind an enterprise WeChat contact card begins. */
  enterpriseContactUrl: from('VITE_ENTERPRISE_CONTACT_URL', 'https://work.weixin.qq.com/'),
  /** Where enterprise WeChat is installed from. */
  enterpriseAppStoreUrl: from('VITE_ENTERPRISE_APP_STORE_URL', 'https://apps.apple.com/cn/app/id1087897068'),
  enterpriseAppMarketUrl: from('VITE_ENTERPRISE_APP_MARKET_URL', 'market://details?id=com.tencent.wework'),
  enterpriseTencentStoreUrl: from(
    'VITE_ENTERPRISE_TENCENT_STORE_URL',
    'https://a.app.qq.com/o/simple.jsp?pkgname=com.tencent.wework',
  ),
  userAgreementUrl: from('VITE_USER_AGREEMENT_URL', '/static/html/userAgreement.html'),
  privacyPolicyUrl: from('VITE_PRIVACY_POLICY_URL', '/static/html/privacyPolicy.html'),
})
