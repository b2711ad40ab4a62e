/**
 * The names under which pages are opened, by the app itself and by what servers send, so they never change.
 * A folder, then its names; a name that is not the file's own has the file behind it.
 * Some lead to pages that the app no longer has.
 */
export const pageNames = `
/pages/ loading
/pages/guidePage/ guidePage
/pages/runEnvironment/webView/ webView=index
/pages/space/drawMoney/ drawMoney=index
/pages/space/message/ spaceMsg=index
/pages/space/profile/ profile=index
/pages/tabBar/ index=homeIndex bossIndex dodadevIndex squareIndex savemoneyIndex mineIndex rankPage circle
  bossMyStore
/pages/tabBar/components/dailyTasks/ dailyTasks=index
/pages/tabBar/message/ messageIndex=index beginner-task
/components/rudMarkdownPopup/ rudMarkdownPopup=index
/pages_mine/ space-personal=index memberCenter userLevel
/pages_mine/aboutUs/ aboutUsIndex=index problemFeedback problemIndex historicalFeedback
  historicalFeedbackDetails=details historicalVersion versionInfo
/pages_mine/accountSecurity/ accountSecurityIndex=index modifyPhoneNumber setPassword changePassword
/pages_mine/applyForHelp/ help-add=add help-details=details help-list=list
/pages_mine/attractInvestment/ expert terminateExpert addExpert searchExpert searchRecords takeGoodsNum
  talentPlaza talentsRule memberManage removeMember historyBill historyBillDetails=billDetails historyRatio
  editRatio expertDetail attractInvestmentLink=link attractInvestmentAddLink=addLink
  attractInvestmentSearch=search
/pages_mine/bill/ bill=index
/pages_mine/blacklist/ blacklist
/pages_mine/cash-withdrawal/ cash-withdrawal-index=index balanceDetails addBankCard personageTaxStatement
/pages_mine/certificate/ certificate=index
/pages_mine/commodityLibrary/ commodityLibrary commodityLibraryDetail=detail specDetail note
/pages_mine/complaint/ complaint complaint-merchantComplaint=merchantComplaint
  complaint-penaltyResult=penaltyResult complaint-reportPenaltyResult=reportPenaltyResult
  complaint-reportResult=reportResult complaint-report=report advancedComplaint advancedReporting grievance
  advancedReport seniorComplaint allList feedbackDetail feedbackList
/pages_mine/complaintReport/ complaintReport complaintRecord complaintDetails
/pages_mine/customerServiceCenter/ customerServiceCenter customerServiceSettlementDetails
/pages_mine/customerServiceManagement/ customerServiceManagement
  customerServiceManagementOperation=operation InformationList authorityManagement authorityManagementEdit
  authorityManagementEditTwo addCustomerService
/pages_mine/distribution/ distributionIndex=index singleton issuedProduct sampleOrder selectionTalent
  myOrder orderDetails sampleLogistics sampleFeedback
/pages_mine/entryAudit/ entryAudit completeAudit
/pages_mine/friendCircleMaterial/ friendCircleMaterial=index
/pages_mine/income/ income=index billDetails
/pages_mine/inviteFriends/ inviteFriends=index
/pages_mine/login/ login loginFirst=first register agreement
/pages_mine/merchant/ merchantInformation
/pages_mine/minimumSubsidy/ minimumSubsidy indicatorDetail completionDetails trackCustomers historyCustomers
  todayServiceTarget
/pages_mine/myMedia/ myMedia=index
/pages_mine/myfans/ myfans=index
/pages_mine/personal/ pointsDetails pointsObtain
/pages_mine/personalInformation/ personalInformationIndex=index personalInformationPersonalTask=personalTask
  personalInformationDetails personalInformationEditName=editName bindInvitationCode
/pages_mine/popularScience/ popularScienceDetails=details popularScienceIndex=index
/pages_mine/privacyQuadrant/ privacyQuadrant=uploadPhoto publishPost
/pages_mine/school/ schoolIndex=index schoolIndex2=index2 schoolDetails schoolDetails2 videoDetails
  videoDetails2
/pages_mine/sendSample/ sendSampleIndex=index talentSquare myTalent talentSquareDetail
  sendSampleDetail=detail
/pages_mine/share/ share=index
/pages_mine/subsidy/ subsidyInfo=subsidy-info
/pages_mine/taskAudit/ taskAudit taskAuditNew
/pages_mine/user/ setting closeAccount security forgotPassword laboratory user
/pages_mine/vipLevel/ vipLevel=index
/pages_mine/wechatDistribution/ wechatDistributionIndex=index distributionUser distributionUserDetail
  distributionDetail miniProgramAdmin orderInquiry orderProducts userRanking billHistory
/pages_space/luckyDraw/receiving/ receiving=index
/pages_space/luckyDraw/receiving/addAddress/ addAddress=index
/pages_space/sky/anonymity/ anonymity=index
/pages_space/sky/anonymity/detail/ anonymityDetail=index
/pages_space/sky/anonymity/push/content/ anonymityContent=index
/pages_space/sky/anonymity/push/name/ anonymityName=index
/pages_boss/ bossRenew bossClassRule myTeam commodityHotList zeroBuyRanking partnerRevenueRanking
  hotBrandRanking bossVip bossDailyMission bossExtraBonus boss-myStore=bossMyStore bossRanking workRanking bossHotList
  propagatePage bossRelevantRanking
/pages_boss/material/ material=index materialDetails=details
/pages_circle/ circleFriendList circleFriendDetails circleFriendDynamics circleFriendDynamicsDetails
  circleFriendClaimDetails circlePublicSea juniorFission claimCustomerList publicCircleFriend ceshi
  circle-addAddress=addAddress customerRiskDetail customerRiskTracks customerRiskInvites
/pages_circle/division/ createDivision myDivision division-myTeam=myTeam joinDivision searchDivision
/pages_createtask/ create-index=index
/pages_createtask/postTask/ createPostTask=index createWaitingReview=waitingReview linkPage
/pages_createtask/registrationProcess/ createPersonalRegistration=personalRegistration
  createMerchantRegistration=merchantRegistration createMerchantEnter=merchantEnter
  createSettledMerchant=settledMerchant
/pages_task/ task-index=index
/pages_task/missionCenterHome/ businessInfo fundTransfer transferVoucher queryTransferMoney success
  newPaymentSuccess samplePaymentSuccess error fundTransferOut transactionRules interestMember
  missionCenterHome-addBankCard=addBankCard
  choosedBankCard noTransferRecord missionCenterHome-bill=bill fanData beanVermicelli
  missionCenterHome-deliver=deliver allTasks tasksDetail batchProcessing bulkSettlement batchEvaluation
  missionCenterHome=index merchantVip userVip drafts complaintPages fundManager toBePublished
  toBePublishedNew recycleBin exportDetails taskBillingDetails merchantBillingDetails allEvaluations
  materialLibrary materialDetail assemblyDetails combinedAddition newCopy newVideo newPicture newTasksDetail
  taskRenew
/pages_task/missionCenterHome/components/resumePreview/ missionCenterHome-resumePreview=resumePreview
/pages_task/postTask/ postTask=index waitingReview taskEditor demandEditing taskAddCombination
  editAssemblyMedium
/pages_task/registrationProcess/ personalRegistration merchantRegistration merchantEnter settledMerchant
  entryFailure
/pages_dodadev/bountyTask/ bountyTaskIndex=index bountyTaskIndexNew=indexnew
/pages_dodadev/complaint/ complaint-index=index
/pages_dodadev/dodadevSearch/ dodadevSearch=index
/pages_dodadev/myTasks/ educationExperience skillCertificate myTasks=index myTasksResume=resume mySpecimen
  orderSchedule myTasksEditresume=editresume abilityEdit myTasksPreviewResume=previewResume
  myTasksDetails=details myTasksDetailsnew=detailsnew myTasksTaskDetail=taskDetail getFodder fodderStore
  downloadFodder earningsDetail myTasksVideo=video myTasksSuccess=success myTasksEvaluate=evaluate
  myRecycleBin=recycleBin matchMaterial selectedMaterial materialEditing
/pages_dodadev/newTaskType/ sourceMaterialTask
/pages_dodadev/report/ report-index=index
/pages_dodadev/task/myTask/ myTask=index
/pages_dodadev/task/myTask/search/ myTaskSearch=search
/pages_dodadev/task/taskDetail/ taskDetail=index
/pages_dodadev/task/taskHall/ taskHall=index
/pages_dodadev/task/taskHall/history/ hallTaskHistory=index
/pages_message/ tabMessage activateWeChat feedbackDetails
/pages_message/chat/ chat
/pages_message/common/video/ video
/pages_message/contacts/addPeopleGroups/ addPeopleGroups
/pages_message/contacts/createGroup/ createGroup
/pages_message/contacts/groupList/ groupList
/pages_message/contacts/notification/ notification
/pages_message/interactiveMessages/ interactiveMessages
/pages_message/moneyMakingNews/ moneyMakingNews
/pages_message/reportsAndComplaints/ reportsAndComplaints
/pages_message/taskCenter/ taskCenter
/pages_message/usefulExpressions/ editQuickReply quickReplyList
/pages_savemoney/mall/membershipBenefits/ membershipBenefits todaysBenefits
/pages_savemoney/mall/order/ my-order logistics
/pages_savemoney/mall/order/components/listItem/detail/ waitForDelivery waitForReceipt waitForPay
/pages_savemoney/mall/product/ productDetails confirmOrder productShare shoppingCart selectionList
  claimMaterial
/pages_savemoney/orderSuccess/ orderSuccess=index
/pages_savemoney/searchPage/ searchPage=index commoditySearch
`

/** The compiler reads the names out of the list, so that a misspelt one is found where it stands. */
type Pieces<
  Text extends string,
  Between extends string,
  Found = never,
> = Text extends `${infer Piece}${Between}${infer Rest}` ? Pieces<Rest, Between, Found | Piece> : Found | Text
/**
 * Takes the words of a union one by one: `webView=index` gives `webView`, `loading` stays as it
 * is, and a folder such as `/pages/guidePage/` drops out. The empty word has to be dropped too,
 * because the list starts and ends with a line break and its continuation lines are indented, so
 * splitting leaves empty pieces that would otherwise count as a page name.
 */
type NameIn<Word> = Word extends '' | `/${string}` ? never : Word extends `${infer Name}=${string}` ? Name : Word
/**
 * Splits at line breaks first and then each line at spaces, which keeps the recursion as deep as
 * the number of lines, or of words in one line, instead of all words together. It works only while
 * `pageNames` keeps its literal type: annotated as `string`, or built with a substitution of type
 * `string`, it would turn this type into plain `string` and misspelt names would pass. Separate
 * words by spaces and line breaks only, since a tab would split them in `byFolder` but not here.
 */
export type PageName = NameIn<Pieces<Pieces<typeof pageNames, '\n'>, ' '>>

/** Reads lists like the one above: a word that begins with "/" is the folder of those that follow it. */
export function byFolder(list: string) {
  // Entries stay in the order of the list, and a name that occurs twice gives two entries. The
  // current folder is carried from word to word and across line breaks, so an indented
  // continuation line still belongs to the folder above it. Words before the first folder would
  // get an empty one.
  const entries: { folder: string; name: string; value: string }[] = []
  let folder = ''
  // Trimming comes first because the list begins and ends with a line break, and splitting that
  // would give an empty word at both ends, each of which would become an entry without a name. The
  // pattern takes a run of blanks as one separator, so a line break with its indentation counts
  // once.
  for (const word of list.trim().split(/\s+/)) {
    // A word without "=" gets an empty `value`, which tells the caller that name and file are the
    // same. Only the first two pieces are kept, so anything after a second "=" is lost. The name
    // ends at the first "=", just as in `NameIn`, so the type and the run-time list agree on it.
    const [name = '', value = ''] = word.split('=')
    // A folder replaces the one before it and is not appended to it, so each has to be written out
    // in full, and it makes no entry of its own. `/pages/runEnvironment/webView/ webView=index`
    // therefore yields one entry, with that folder, the name `webView` and the value `index`.
    if (name.startsWith('/')) folder = name
    else entries.push({ folder, name, value })
  }
  // Values are handed back as written, empty ones included: what a missing value means is left to
  // whoever reads the list.
  return entries
}

/**
 * Joins folder and file without adding anything, so every folder in the list has to end in "/":
 * `webView=index` becomes `/pages/runEnvironment/webView/index`, and plain `loading` becomes
 * `/pages/loading`. The fallback uses `||` because a missing value is an empty string, which `??`
 * would keep. `as const` makes each pair a tuple, which the `Map` constructor needs; without it
 * the pairs would be typed as arrays of strings.
 */
const paths = byFolder(pageNames).map(({ folder, name, value }) => [name, folder + (value || name)] as const)
/**
 * Built once, when the module loads. A name has to be unique across the whole list, since a later
 * entry would silently replace an earlier one, while file names may repeat from folder to folder:
 * `bill` leads to `/pages_mine/bill/index` and `missionCenterHome-bill` to
 * `/pages_task/missionCenterHome/bill`. The keys are typed as `string` and not as `PageName`, so
 * any text can be looked up, and an unknown name gives `undefined`, which the caller has to
 * handle.
 */
export const pagePaths: ReadonlyMap<string, string> = new Map(paths)
