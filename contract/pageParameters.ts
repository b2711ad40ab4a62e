import type { DrainageMaterial } from './boss/membership'
import type { Expert } from './distribution/experts'
import type { AffiliateGoods } from './goods/deals'
import type { PromotionTerms, SettlementEntry } from './goods/promotion'
import type { Merchant } from './merchants'
import type { BankCard } from './money'
import type { PageName } from './pages'
import type { SubsidyKind } from './partners/subsidy'
import type { ShippingAddress } from './people/addresses'
import type { HelpRequest, PlatformComplaint, UserSuggestion } from './people/feedback'
import type { ResumeContent, ResumeEducation, SkillLabel } from './tasks/resumes'
import type { OpenTaskRow } from './tasks/takes'
import type { Task } from './tasks/tasks'

/** Addresses carry numbers as text. */
type Numeric = number | string

/** One thing, by its id. */
interface One {
  id: string
}

/** Who has been recognised by an outside service, on their way into the app. */
export interface Arrival {
  type?: 'other_phone' | 'oneclick_phone' | 'oneclick_wechat' | 'oneclick_apple'
  openid?: string
  realname?: string
}

interface TaskVisit {
  taskId: string
  feedbackId?: string
  /** What a list knows of the task already. */
  listed?: OpenTaskRow
  source?: 'message'
}

interface WorkVisit {
  taskId: string
  feedbackId: string
  source?: 'message'
}

/** What the pages of one promotion hand to each other. */
interface GoodsWork {
  feedbackId: string
  goodsId: string
}

/** Both name one of `reviewLists`, but `currentIndex` 0 can mean none in particular. */
interface TalentsOfTask extends One {
  currentIndex?: Numeric
  list?: Numeric
  is_delete?: Numeric
}

interface MerchantStanding {
  unused_gift_money?: Numeric
  /** 1 while the merchant is a member. */
  memberStatus?: number
}

interface MembershipVisit {
  userId?: string
  end_time?: string | null
  is_it_a_member?: number
}

/** What was paid for, and from where: the page that tells how it went leads on by these words. */
export type PaySource = '充值' | '发布工作' | '工作续费' | '领取样品' | '我的样品' | '购买' | '再买一单'
export type PaidFor = '商家入驻' | '寄样订单'

/** What the page that paid tells about it. */
interface PaymentResult {
  total_amount?: Numeric
  title?: string
  pageData?: PaidFor
  source?: PaySource | ''
}

interface Dispute {
  /** 1: a merchant complains about a talent. */
  complaintType: 0 | 1
  taskId: string
  respondentComplaintID: string
  formData: Task
}

interface WorkOrderVisit extends One {
  work_order?: string
}

interface Decision extends One {
  /** The order on which another one follows. */
  parent_id?: string | null
  violation_type?: string | null
}

/**
 * What pages are opened with, by their route name, for those that take anything. Whoever opens a page is held to it:
 * the app itself and what the back end sends. A subject adds its own where the app alone knows their types.
 */
export interface PageParameters {
  webView: { url: string }
  video: { url: string }
  agreement: { title: string }

  // Sign-in
  login: Arrival & { mobile?: string; code?: string }
  register: Arrival & { status?: 'password'; phone?: string; code?: string }

  modifyPhoneNumber: { title?: '验证手机号' }
  setPassword: { verifyState?: Numeric }

  // People
  authorityManagement: One
  authorityManagementEdit: One
  authorityManagementEditTwo: { name: string; mobile_phone_number: string; user_id: string }
  customerServiceCenter: { index?: Numeric }
  customerServiceManagementOperation: { tab?: Numeric; index?: Numeric }
  completeAudit: { index: Numeric; customer_service_id: string }
  entryAudit: One
  taskAudit: One
  taskAuditNew: One
  'help-add': { fields?: Partial<HelpRequest> }
  'help-details': One
  historicalFeedbackDetails: { feedback: UserSuggestion }
  complaintDetails: { data: PlatformComplaint }
  feedbackDetail: One
  feedbackDetails: { info: string }
  versionInfo: One
  merchantInformation: One
  myfans: { pagesIndex?: Numeric }
  vipLevel: { level?: Numeric }
  personalInformationDetails: { titleNav?: string }
  personalInformationPersonalTask: { type: string; task_type: Numeric; number: Numeric }
  addAddress: { edit?: boolean; obj?: ShippingAddress }
  editQuickReply: { id?: string; content?: string; type: '新增' | '编辑' }
  user: { id?: string }

  // Learning
  schoolDetails: { id?: string; item?: { id?: string } }
  schoolDetails2: { id?: string; from?: 'msg'; item?: { id?: string } }
  videoDetails: { id?: string; item?: { id?: string } }
  videoDetails2: { item?: { id?: string } }
  friendCircleMaterial: { type?: Numeric }
  popularScienceIndex: { detailId?: string; title?: string; type?: Numeric }
  popularScienceDetails: { detailId?: string; id: string; shareUserOpenId?: string }

  // Money
  income: { activeIndex?: Numeric }
  billDetails: One
  'cash-withdrawal-index': { form?: 'realName' }
  addBankCard: { card?: BankCard }
  personageTaxStatement: { money?: Numeric }

  // Disputes
  'complaint-index': Dispute
  'report-index': Dispute
  complaint: WorkOrderVisit
  'complaint-report': WorkOrderVisit
  'complaint-merchantComplaint': WorkOrderVisit
  grievance: WorkOrderVisit
  seniorComplaint: WorkOrderVisit
  advancedReport: WorkOrderVisit
  'complaint-penaltyResult': Decision
  'complaint-reportPenaltyResult': Decision
  advancedComplaint: Decision
  advancedReporting: Decision
  'complaint-reportResult': One & { title?: string }
  reportsAndComplaints: One & { delivery_type?: Numeric }
  allList: { currentIndex: Numeric }

  // Customers and partners
  circleFriendList: { circleType: Numeric; month?: string }
  circleFriendDetails: One & { circleType?: Numeric; from?: string }
  circleFriendDynamics: { type: Numeric }
  circleFriendDynamicsDetails: { id?: string; infoData?: string }
  circleFriendClaimDetails: One & { tq_user_id?: string }
  customerRiskDetail: { tq_user_id: string }
  customerRiskTracks: { tq_user_id: string }
  customerRiskInvites: { tq_user_id: string }
  'circle-addAddress': { type: 'add' | 'edit'; customerId?: string; data?: string }
  claimCustomerList: { id?: string }
  juniorFission: { id?: string }
  createDivision: { type: 'create' | 'edit'; data?: unknown }
  joinDivision: { data: unknown }
  minimumSubsidy: { subsidyt_type?: SubsidyKind; year_month?: string }
  completionDetails: { year_month: string }
  indicatorDetail: { value_key: string; staff_id?: string; start_date_time?: string; stop_date_time?: string }
  materialDetails: DrainageMaterial
  bossHotList: { title?: string; wx_distribution_flag?: Numeric }
  bossRelevantRanking: { title: string }

  // Distribution and stores
  expert: { id?: string }
  expertDetail: One
  addExpert: { id?: string; isuid?: Numeric }
  takeGoodsNum: One & { type?: string }
  talentSquareDetail: One & { pagesType: '达人信息' | '达人广场'; source?: string }
  attractInvestmentLink: One & { platform: string }
  attractInvestmentAddLink: One & { platform: string }
  attractInvestmentSearch: One & { platform: string }
  historyBillDetails: One & { name?: string }
  historyRatio: { product_id: string; expert_id: string }
  editRatio: Record<
    | 'id'
    | 'product_id'
    | 'expert_id'
    | 'expert_name'
    | 'product_name'
    | 'investment_commission_percentage'
    | 'expert_commission',
    string
  >
  sendSampleDetail: One & { platform: string }
  selectionTalent: One & { platform: string; is_work_sample?: string }
  orderDetails: One & { title?: string }
  myOrder: One & {
    /** Who gets the sample: their record, or their id in the book. */
    selectedAddress?: Expert
    talent_id?: string
    source?: PaySource | ''
    platform: string
    work_sample_type?: Numeric
  }
  sampleLogistics: One
  sampleFeedback: One
  singleton: { dateType?: Numeric; platformIndex?: Numeric }
  issuedProduct: { dateType?: Numeric; platformIndex?: Numeric }
  miniProgramAdmin: { titleText?: string }
  distributionUser: { titleText?: string }
  distributionUserDetail: { openid: string }
  distributionDetail: { productId: string; suiteId?: string }
  orderProducts: { dateType?: Numeric }
  userRanking: { startDate?: string; endDate?: string; titleText?: string }

  // Goods
  commodityLibrary: { searchValue?: string }
  commodityLibraryDetail: { productId?: string; goods_id?: string; suiteId?: string; suite_id?: string }
  specDetail: { specId?: string; spec_id?: string; goodsId?: string; goods_id?: string }
  note: { goodsId?: string; goods_id?: string; /** Of one post. */ id?: string }
  commoditySearch: { searchValue: string }
  savemoneyIndex: { pageIndex?: Numeric }
  productDetails: {
    id?: string
    type?: Numeric
    task_id?: string
    /** The talent's work for these goods: they can order a sample for it. */
    task_feedback_id?: string
    /** Open work for these goods that the talent can take. */
    task?: OpenTaskRow & { taskType: string }
    /** What an affiliate search has found: its picture stands in for details that are missing. */
    item?: AffiliateGoods
  }
  'my-order': { tabIndex?: Numeric }
  waitForPay: One
  waitForDelivery: One
  waitForReceipt: One
  orderSuccess: { orderId: string }
  logistics: { logistics_code: string; logistics_no: string; delivery_method: string }
  orderSchedule: One & { order_status?: Numeric }

  // Work, for talents
  bountyTaskIndex: TaskVisit
  bountyTaskIndexNew: TaskVisit
  myTasks: { status?: Numeric }
  myTasksDetails: WorkVisit
  myTasksDetailsnew: WorkVisit
  myTasksEvaluate: WorkVisit
  myTasksTaskDetail: GoodsWork & { jumpType?: Numeric }
  getFodder: GoodsWork & { fromPage?: Numeric }
  fodderStore: GoodsWork & { fromPage?: Numeric; citation_copy_id?: string }
  downloadFodder: GoodsWork & { task_id: string; citation_copy_id: string }
  earningsDetail: Partial<PromotionTerms['product_map']> & { feedbackId: string; kind?: SettlementEntry['kind'] }
  matchMaterial: { product_id?: string; taskId?: string }
  selectedMaterial: { taskId?: string }
  materialEditing: One & { feedbackId: string; video_generate_count?: Numeric }
  sourceMaterialTask: { type: Numeric; title: string }
  taskDetail: One
  myTasksVideo: { videoUrl: string[]; index?: Numeric }
  myTasksEditresume: {
    id?: string
    task_type_name?: string
    /** What the talent applies for as soon as there is a resume. */
    wanted?: Pick<Task, 'id' | 'task_type_name' | 'task_function_version'>
  }
  myTasksPreviewResume: { resume: ResumeContent }
  /** `resume` tells what was typed for one resume from what was typed for others. */
  educationExperience: { index?: number; entry?: ResumeEducation; resume: string }
  skillCertificate: { chosen: SkillLabel[]; resume?: string }
  abilityEdit: { html?: string; title?: string; resume?: string }
  userVip: MembershipVisit

  // Work, for merchants
  'task-index': { result?: unknown; code?: number; source?: string }
  entryFailure: Pick<Merchant, 'state' | 'entry_type' | 'remark' | 'tmp_state' | 'payment_time'>
  merchantEnter: { state?: Numeric }
  personalRegistration: { id?: string }
  merchantRegistration: { id?: string }
  settledMerchant: { status?: 0 | 1; state?: Numeric; entry_type?: Numeric; completeIndex?: number; source?: string }
  merchantVip: MembershipVisit
  fundTransfer: { source?: PaySource; /** What the account has to hold, in yuan. */ needed?: Numeric }
  transferVoucher: { total_amount: string }
  'missionCenterHome-addBankCard': One
  newPaymentSuccess: PaymentResult
  samplePaymentSuccess: PaymentResult
  success: PaymentResult
  error: PaymentResult
  queryTransferMoney: { bank_card_number: string }
  fanData: { type: Numeric }
  beanVermicelli: One & { noNickName: string }
  exportDetails: One
  choosedBankCard: One
  merchantBillingDetails: One
  taskBillingDetails: { task_id: string }
  allEvaluations: { tasksId: string }
  createPostTask: MerchantStanding & { id?: string; republish?: 1; draftsID?: string }
  postTask: PageParameters['createPostTask']
  toBePublished: One & MerchantStanding
  toBePublishedNew: One & MerchantStanding
  allTasks: { stage?: Numeric }
  tasksDetail: TalentsOfTask
  newTasksDetail: TalentsOfTask
  batchProcessing: One
  bulkSettlement: One
  batchEvaluation: One
  'missionCenterHome-deliver': { resumeId: string; delivery_id: string; userId: string; isAttention?: Numeric }
  complaintPages: { taskId: string; userId: string }
  taskRenew: {
    tasksId: string
    end_date: string
    work_end_date: string
    task_type: number
    material_library_id: string
    platform: number
  }
  taskAddCombination: { material_library_id?: string; platform?: number }
  linkPage: { title: string; num: number; share_link?: string; begun?: number }
  materialDetail: One
  assemblyDetails: One & { titleIndex: Numeric }
  combinedAddition: { id?: string; copyid: string; type?: 'edit' }
  newCopy: { materialId: string }
  newVideo: { materialId: string; url: string }
  newPicture: { materialId: string; url: string }
}

/** The pages that take something. */
export type OpenedPage = PageName & keyof PageParameters
/** The pages that can be opened with nothing. */
export type PlainPage =
  | Exclude<PageName, OpenedPage>
  | { [Name in OpenedPage]: Partial<PageParameters[Name]> extends PageParameters[Name] ? Name : never }[OpenedPage]
