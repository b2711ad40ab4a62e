// By its full path: the build reads this file too.
import { byFolder } from '../../contract/pages.ts'

/**
 * What is special about a page's window. Only statusText is required, because every entry of
 * pageTable starts with it; the rest is present just where `settings` or the root check adds it.
 * Several types allow a single value, such as false or 'none', so the ordinary behaviour is
 * expressed by leaving the field out and cannot be written down. Code that reads these fields has
 * to treat undefined as the normal case.
 */
export interface WindowSettings {
  pullDownRefresh?: boolean
  /**
   * Nothing in the type ties this to pullDownRefresh. The four ranking pages that have it stand in
   * both groups of `settings`, so a page added to one group is not thereby in the other.
   */
  refreshStyle?: 'dark'
  /** False: the page as a whole does not scroll. */
  scroll?: false
  /**
   * Independent of `scroll`: /pages/tabBar/bossIndex has both settings, while
   * /pages/tabBar/homeIndex scrolls and has this one alone.
   */
  bounce?: 'none'
  /** How the window makes room for the keyboard: it shrinks, or it slides up. */
  softInput?: 'adjustResize' | 'adjustPan'
  /**
   * Set for the popup and for the samplePaymentSuccess and error pages of missionCenterHome.
   */
  swipeBack?: 'none'
  /** Colour of the status bar's text, which stands over the page. */
  statusText: 'black' | 'white'
  /** Drawn over the page below it. */
  transparent?: boolean
  /** Going back from it leaves the app. */
  root?: boolean
}

/**
 * One page as pageTable holds it. `path` repeats the key of the map, so an entry can be passed on
 * without it. Each entry has a `window` object of its own, which matters because the settings are
 * written into it after the entry has been made; a shared one would spread a setting to other
 * pages.
 */
export interface PageEntry {
  path: string
  title: string
  window: WindowSettings
}

/**
 * Has to agree with the line of `pages` that has the folder /pages/ and the file `loading`. If
 * just one of the two were renamed, no entry would match this path and the loading page would lose
 * its root mark.
 */
export const entryPage = '/pages/loading'

/**
 * Spells out the paths from short names: 'circle' with the icon 'taskn' becomes
 * /pages/tabBar/circle and /static/images/tabBar/taskn.png. The first argument may contain a
 * folder, as 'message/index' does. Icons are 20 wide unless a tab says otherwise, as the one for
 * messages does with 24.
 */
const tab = (path: string, label: string, icon: string, activeIcon: string, iconWidth = 20) => ({
  path: `/pages/tabBar/${path}`,
  label,
  icon: `/static/images/tabBar/${icon}.png`,
  activeIcon: `/static/images/tabBar/${activeIcon}.png`,
  iconWidth,
})
/**
 * Being in this list makes a page a tab, not its folder: rankPage and squareIndex also lie in
 * /pages/tabBar/ but are ordinary pages. Each path here needs its counterpart in `pages`, or
 * pageTable has no entry for the tab. The label is kept apart from the title given there, so
 * renaming a tab can mean a change in both places.
 */
export const tabBar = [
  tab('homeIndex', '首页', 'homen', 'homeyTwo'),
  tab('circle', '客户', 'taskn', 'taskTwo'),
  tab('message/index', '消息', 'msg', 'msg-active', 24),
  tab('bossMyStore', 'vu', 'bossn', 'bossnTwo'),
  tab('mineIndex', '我的', 'myn', 'myyTwo'),
]
/**
 * Compares whole paths, so /pages/tabBar/circle is a tab, but the same path with a query behind it
 * is not, nor is /pages/tabBar/message/detail. Cut off a query before asking.
 */
export const isTabPage = (path: string) => tabBar.some((tab) => tab.path === path)

/**
 * Every page of the app: a folder, then its files, each with its title if it has one. It stands over the page until
 * its code has come, and names it where its own bar doesn't.
 */
export const pages = `
/pages/ loading=加载中
/pages/guidePage/ guidePage=欢迎
/pages/tabBar/ rankPage homeIndex=首页 bossIndex=BOSS circle=客户 bossMyStore=我的收益 mineIndex=我的
  squareIndex=广场 savemoneyIndex=我的工作
/pages/tabBar/components/dailyTasks/ index
/pages/tabBar/message/ index=消息 beginner-task=新手任务 detail=消息详情
/components/rudMarkdownPopup/ index
/components/webview/ index
/pages_mine/aboutUs/ index problemFeedback problemIndex historicalFeedback details historicalVersion
  versionInfo
/pages_mine/accountSecurity/ index modifyPhoneNumber setPassword changePassword
/pages_mine/activateBenefits/ activateBenefits=开通合伙人
/pages_mine/applyForHelp/ add details list
/pages_mine/attractInvestment/ expert=我的达人 terminateExpert=终止合作达人 addExpert=添加达人
  searchExpert=搜索达人 searchRecords=搜索记录 takeGoodsNum=带货商品数 talentPlaza=人才广场
  talentsRule=详情规则 memberManage=成员管理 removeMember=移除成员 historyBill=历史结算账单
  billDetails=账单明细 historyRatio=历史比例 editRatio=编辑比例 expertDetail=达人信息 link=达人专属链接
  addLink=添加达人链接 search=选择达人
/pages_mine/blacklist/ blacklist=黑名单
/pages_mine/cash-withdrawal/ personageTaxStatement=关于缴税的解答 index balanceDetails addBankCard
/pages_mine/certificate/ index=资质证书
/pages_mine/commodityLibrary/ commodityLibrary=商品库 detail=商品信息 specDetail=单品信息 note=素材库
/pages_mine/complaint/ complaint=投诉工单 merchantComplaint=投诉工单 penaltyResult=处理结果
  reportPenaltyResult=处理结果 reportResult=举报查看 report=举报工单 advancedComplaint=处理结果
  advancedReporting=处理结果 grievance=申诉工单 advancedReport=举报工单 seniorComplaint=投诉工单
  allList=全部列表 feedbackList=意见反馈列表 feedbackDetail=意见反馈
/pages_mine/complaintReport/ complaintReport=投诉与举报 complaintRecord=历史投诉 complaintDetails=投诉详情
/pages_mine/customerServiceCenter/ customerServiceCenter=客服中心
  customerServiceSettlementDetails=客服结算明细
/pages_mine/customerServiceManagement/ customerServiceManagement=客服管理 operation=运营中心
  InformationList=资讯列表 authorityManagement=客服权限管理 authorityManagementEdit=客服权限管理
  authorityManagementEditTwo=客服权限添加 addCustomerService=新增客服
/pages_mine/distribution/ index=达人招商分销 singleton=出单达人 issuedProduct=出单产品 sampleOrder=寄样订单
  selectionTalent=选择达人 myOrder=我的订单 orderDetails=订单详情 sampleLogistics=寄样物流
  sampleFeedback=反馈工作
/pages_mine/drawMoney/ index
/pages_mine/entryAudit/ entryAudit=入驻审核 completeAudit=全部审核
/pages_mine/friendCircleMaterial/ index=朋友圈素材
/pages_mine/income/ billDetails=账单明细 index
/pages_mine/inviteFriends/ index
/pages_mine/login/ login first=登录 register=注册 agreement
/pages_mine/merchant/ merchantInformation
/pages_mine/minimumSubsidy/ minimumSubsidy=保底补贴 completionDetails=客户服务完成明细
  trackCustomers=待跟踪客户 historyCustomers=历史消息 todayServiceTarget=今日待完成客户服务指标
  indicatorDetail=指标完成明细
/pages_mine/myMedia/ index
/pages_mine/myfans/ index
/pages_mine/personal/ memberCenter userLevel pointsDetails pointsObtain
/pages_mine/personalInformation/ index editName bindInvitationCode personalInformationDetails personalTask
/pages_mine/popularScience/ index=科普知识 details=科普知识
/pages_mine/privacyQuadrant/ uploadPhoto=上传照片 publishPost=发布动态
/pages_mine/school/ index=Tarvo学堂 index2=Tarvo学堂 schoolDetails=课程详情 schoolDetails2=课程详情
  videoDetails=课程视频 videoDetails2=课程视频
/pages_mine/sendSample/ index=分销商品 talentSquare=达人广场 myTalent=我的达人 talentSquareDetail=达人详情
  detail=商品信息
/pages_mine/setting/ about
/pages_mine/share/ index
/pages_mine/subsidy/ subsidy-info=补贴详情
/pages_mine/taskAudit/ taskAudit=任务审核 taskAuditNew=工作审核
/pages_mine/user/ laboratory=实验室 people setting closeAccount forgotPassword user mine security
/pages_mine/vipLevel/ index=种草等级
/pages_mine/wechatDistribution/ index=微信分销 distributionUser=分销用户 distributionDetail=商品信息
  miniProgramAdmin=店铺小程序管理 orderInquiry=订单查询 orderProducts=出单产品 userRanking=用户排名
  billHistory=历史结算账单 distributionUserDetail=用户详情
/pages_boss/ bossRenew=BOSS会员 bossVip=BOSS会员 bossClassRule=等级规则 myTeam=我的 bossRanking=BOSS排行
  workRanking=zu排行 commodityHotList=商品热榜 zeroBuyRanking=零元购热销排行
  partnerRevenueRanking=合伙人收益排行 hotBrandRanking=热销品牌排行 bossMyStore=我的店铺
  bossHotList=商品排行 propagatePage=成为BOSS bossRelevantRanking=BOSS排行
  bossDailyMission=保底工资任务 bossExtraBonus=佣金排行
/pages_boss/material/ index=引流素材库 details=素材详情
/pages_circle/ circleFriendList circleFriendDetails customerRiskDetail customerRiskTracks
  customerRiskInvites circleFriendDynamics circleFriendDynamicsDetails circleFriendClaimDetails
  circlePublicSea juniorFission claimCustomerList publicCircleFriend ceshi addAddress
/pages_circle/division/ createDivision myDivision myTeam searchDivision joinDivision
/pages_createtask/ index=新创建工作
/pages_createtask/postTask/ linkPage=分享链接 index waitingReview
/pages_createtask/registrationProcess/ entryFailure=任务中心 personalRegistration merchantRegistration
  merchantEnter=成为商家 settledMerchant
/pages_task/ index
/pages_task/missionCenterHome/ batchProcessing=批量审核 bulkSettlement=批量结算 batchEvaluation=批量评价
  drafts=草稿箱 taskBillingDetails=工作账单详情 allEvaluations=全部评价 merchantBillingDetails=账单明细
  materialLibrary=素材库 materialDetail=素材详情 assemblyDetails=组合详情 combinedAddition=组合
  newCopy=新增文案 newVideo=新增视频 newPicture=新增图片 businessInfo fundTransfer transferVoucher
  queryTransferMoney success newPaymentSuccess samplePaymentSuccess error fundTransferOut transactionRules
  interestMember addBankCard choosedBankCard noTransferRecord bill fanData beanVermicelli deliver allTasks
  tasksDetail newTasksDetail taskRenew index merchantVip userVip complaintPages fundManager toBePublished
  toBePublishedNew recycleBin exportDetails
/pages_task/missionCenterHome/components/resumePreview/ resumePreview=预览
/pages_task/postTask/ taskEditor demandEditing=要求编辑 taskAddCombination=添加组合
  editAssemblyMedium=编辑组合图片视频 index waitingReview
/pages_task/registrationProcess/ entryFailure=任务中心 personalRegistration merchantRegistration
  merchantEnter=成为商家 settledMerchant
/pages_dodadev/bountyTask/ index indexnew
/pages_dodadev/complaint/ index
/pages_dodadev/dodadevSearch/ index
/pages_dodadev/myTasks/ educationExperience=教育经历 skillCertificate=添加技能 matchMaterial=推荐搭配素材
  selectedMaterial=已选素材 materialEditing=视频素材 index resume mySpecimen orderSchedule editresume
  abilityEdit previewResume details detailsnew taskDetail getFodder fodderStore downloadFodder
  earningsDetail video success evaluate recycleBin
/pages_dodadev/newTaskType/ sourceMaterialTask
/pages_dodadev/report/ index
/pages_dodadev/task/myTask/ index
/pages_dodadev/task/myTask/search/ search
/pages_dodadev/task/taskDetail/ index
/pages_dodadev/task/taskHall/ index
/pages_dodadev/task/taskHall/history/ index
/pages_message/ tabMessage activateWeChat feedbackDetails
/pages_message/common/video/ video
/pages_message/moneyMakingNews/ moneyMakingNews
/pages_message/reportsAndComplaints/ reportsAndComplaints=投诉举报
/pages_message/taskCenter/ taskCenter
/pages_message/usefulExpressions/ editQuickReply quickReplyList
/pages_savemoney/mall/membershipBenefits/ membershipBenefits todaysBenefits
/pages_savemoney/mall/order/ my-order logistics
/pages_savemoney/mall/order/components/listItem/detail/ waitForDelivery waitForReceipt waitForPay
/pages_savemoney/mall/product/ confirmOrder=确认订单 claimMaterial=领取素材 productDetails=商品详情 productShare
  shoppingCart selectionList
/pages_savemoney/orderSuccess/ index
/pages_savemoney/searchPage/ index commoditySearch
/pages_space/luckyDraw/receiving/ index
/pages_space/luckyDraw/receiving/addAddress/ index
/pages_square/ index=广场
`

/**
 * Groups pages by a setting they share, in the same notation as `pages`: a folder, then its files,
 * where an indented line carries on the folder above it. A page may stand in several groups and
 * collects the fields of all of them. If two groups set the same field for one page, the later
 * group wins, so the order would matter for a page listed under both values of softInput; at
 * present none is. Partial lets a group leave out statusText, which the entries already have.
 */
const settings: [Partial<WindowSettings>, string][] = [
  [
    { pullDownRefresh: true },
    `
    /pages/tabBar/ circle bossMyStore squareIndex
    /pages_mine/complaintReport/ complaintRecord complaintDetails
    /pages_mine/customerServiceCenter/ customerServiceCenter
    /pages_mine/attractInvestment/ searchRecords
    /pages_mine/minimumSubsidy/ trackCustomers historyCustomers
    /pages_boss/ commodityHotList zeroBuyRanking partnerRevenueRanking hotBrandRanking
    /pages_circle/ circleFriendList circleFriendDynamics circlePublicSea juniorFission claimCustomerList
    /pages_task/missionCenterHome/ index allTasks recycleBin
    /pages_dodadev/dodadevSearch/ index
    /pages_dodadev/myTasks/ index recycleBin mySpecimen
    /pages_dodadev/newTaskType/ sourceMaterialTask
    /pages_dodadev/task/myTask/ index
    /pages_dodadev/task/myTask/search/ search
    /pages_dodadev/task/taskHall/ index
    /pages_dodadev/task/taskHall/history/ index
    /pages_savemoney/mall/order/ my-order logistics
  `,
  ],
  [
    { refreshStyle: 'dark' },
    `
    /pages_boss/ commodityHotList zeroBuyRanking partnerRevenueRanking hotBrandRanking
  `,
  ],
  [
    { scroll: false },
    `
    /pages/tabBar/ bossIndex
    /pages_mine/applyForHelp/ add
    /pages_mine/cash-withdrawal/ balanceDetails
    /pages_message/ tabMessage
  `,
  ],
  [
    { bounce: 'none' },
    `
    /pages/tabBar/ homeIndex bossIndex circle bossMyStore
    /pages/tabBar/message/ index beginner-task
    /pages_mine/cash-withdrawal/ balanceDetails
    /pages_task/ index
    /pages_savemoney/mall/membershipBenefits/ membershipBenefits todaysBenefits
    /pages_square/ index
  `,
  ],
  [
    { softInput: 'adjustResize' },
    `
    /pages_task/missionCenterHome/ tasksDetail newTasksDetail taskRenew
    /pages_task/registrationProcess/ settledMerchant
    /pages_dodadev/myTasks/ skillCertificate detailsnew taskDetail
  `,
  ],
  [{ softInput: 'adjustPan' }, '/pages_mine/drawMoney/ index'],
  [
    { swipeBack: 'none' },
    `
    /components/rudMarkdownPopup/ index
    /pages_task/missionCenterHome/ samplePaymentSuccess error
  `,
  ],
  [{ transparent: true }, '/components/rudMarkdownPopup/ index'],
  [
    { statusText: 'white' },
    `
    /pages/guidePage/ guidePage
    /pages/tabBar/ squareIndex savemoneyIndex
    /components/rudMarkdownPopup/ index
    /pages_mine/cash-withdrawal/ personageTaxStatement
    /pages_mine/complaint/ advancedComplaint advancedReporting grievance advancedReport seniorComplaint
      allList feedbackList feedbackDetail
    /pages_mine/customerServiceCenter/ customerServiceCenter customerServiceSettlementDetails
    /pages_mine/customerServiceManagement/ customerServiceManagement operation authorityManagement
      authorityManagementEdit authorityManagementEditTwo addCustomerService
    /pages_mine/taskAudit/ taskAuditNew
    /pages_boss/ commodityHotList zeroBuyRanking partnerRevenueRanking hotBrandRanking bossMyStore
      bossHotList propagatePage bossDailyMission bossExtraBonus
    /pages_task/ index
    /pages_task/missionCenterHome/ batchProcessing bulkSettlement batchEvaluation drafts
      taskBillingDetails allEvaluations newCopy newVideo newPicture
    /pages_task/missionCenterHome/components/resumePreview/ resumePreview
    /pages_task/postTask/ taskEditor
    /pages_dodadev/myTasks/ educationExperience skillCertificate matchMaterial selectedMaterial
    /pages_message/ tabMessage
    /pages_message/reportsAndComplaints/ reportsAndComplaints
    /pages_savemoney/mall/product/ confirmOrder claimMaterial
    /pages_square/ index
  `,
  ],
]

/**
 * Finds a page by its full path. It is filled in two steps while the module loads: first each page
 * gets an entry with the defaults, then the loop below adds the settings, so the loop must come
 * second. For example, bossRenew in /pages_boss/ gets the key /pages_boss/bossRenew, the title
 * BOSS会员 and a window with black status text. Should a path be listed twice in `pages`, the later
 * entry replaces the earlier one, title included.
 */
export const pageTable = new Map<string, PageEntry>(
  byFolder(pages).map(({ folder, name, value }) => {
    // The folder brings its closing slash along, so joining is enough. The name `index` is not
    // dropped: the key is /pages_task/index, not /pages_task.
    const path = folder + name
    // True for the entry page and the five tabs. It is derived here, so a new tab becomes a root
    // without an entry in `settings`.
    const root = path === entryPage || isTabPage(path)
    // Spreading false adds nothing, so an ordinary page has no `root` field at all instead of one
    // that is false. Black is the starting value, which the statusText group overwrites for the
    // pages it lists.
    return [path, { path, title: value, window: { statusText: 'black', ...(root && { root }) } }]
  }),
)
// Writes into the window objects that the map already holds. /pages/tabBar/squareIndex is met
// twice, first for pullDownRefresh and then for statusText, and ends up with pullDownRefresh true
// and white text.
for (const [setting, list] of settings) {
  // The exclamation mark asserts that each page named in `settings` is also in `pages`. A misspelt
  // or removed one makes get return undefined, and reading its window throws while the module
  // loads, which stops everything that imports it. So add a page to `pages` before giving it a
  // setting, and take it out of both together.
  for (const { folder, name } of byFolder(list)) Object.assign(pageTable.get(folder + name)!.window, setting)
}

/** Paths that buttons still lead to, and the page that does their work today. */
const pathAliases: Record<string, string> = {
  '/pages/tabBar/dodadevIndex': '/pages_dodadev/dodadevSearch/index',
  '/pages_createtask/index': '/pages_task/index',
  '/pages/runEnvironment/webView/index': '/components/webview/index',
  '/pages_mine/memberCenter': '/pages_mine/personal/memberCenter',
  '/pages_mine/userLevel': '/pages_mine/personal/userLevel',
  '/pages_mine/bill/index': '/pages_mine/income/index',
  '/pages/space/drawMoney/index': '/pages_mine/drawMoney/index',
  ...Object.fromEntries(
    ['entryFailure', 'personalRegistration', 'merchantRegistration', 'merchantEnter', 'settledMerchant'].map((name) => [
      `/pages_createtask/registrationProcess/${name}`,
      `/pages_task/registrationProcess/${name}`,
    ]),
  ),
}
/**
 * Gives the current page for an old path and returns any path without an alias unchanged. An alias
 * wins over a page of the same path: /pages_createtask/index is still listed in `pages`, yet leads
 * to /pages_task/index. There is a single lookup, so the target of an alias must be a real page
 * and not another alias. The match is exact, which means a path with a query attached comes back
 * as it was.
 */
export const resolvePath = (path: string) => pathAliases[path] ?? path
