/*
 * Keeps one personnel record per user with their emergency contacts, and sends the record through
 * a two-step approval. The codes YGXX and YGLXR tie the parts together: `table` sets who reads and
 * writes which columns, `describe` lays out the form on the screen, and the dictionaries supply
 * the choices for both. A form shares its id with its row in approvals, which is how the applicant
 * is found from a form. The account's number is copied into the form and has to follow each change
 * of it. Contacts go when their form is removed, and everything goes when the account closes.
 */
import { isMobileNumber } from '../../../contract/numbers'
import { agentRoles } from '../../../contract/people/agents'
import { roles } from '../../../contract/people/roles'
import type { ApplicationRecord } from '../../../contract/forms/tables'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { refuse } from '../../core/endpoint'
import { needed as typed, text } from '../../core/read'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { showFilesOf } from '../files/attachedFiles'
import { applicantFor, approvedBy } from '../forms/approvals'
import { describe, field, fromDict, needed } from '../forms/descriptions'
import { table } from '../forms/tables'
import { standingCard } from '../messages/processingCards'
import { dictionary, hasEntry } from '../system/dictionaries'
import { whenClosing } from './closing'
import { whenNumberChanges } from './users'

/** What the platform's personnel office knows of those who work for it, and whom to call when something happens. */
schema('staffForms', [
  `CREATE TABLE staff_forms (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL UNIQUE,
    create_time TEXT NOT NULL,
    interview_phone TEXT NOT NULL,
    staff_name TEXT,
    staff_number TEXT UNIQUE,
    gender TEXT,
    birthday TEXT,
    department TEXT,
    post TEXT,
    job_type TEXT,
    school TEXT,
    hire_date TEXT,
    probation_end TEXT,
    skills TEXT,
    address TEXT,
    introduction TEXT,
    is_end INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE TABLE staff_contacts (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL,
    create_time TEXT NOT NULL,
    staff_form_id TEXT NOT NULL,
    contact_name TEXT NOT NULL,
    relation TEXT,
    contact_phone TEXT NOT NULL
  ) STRICT;
  CREATE INDEX contacts_of_user ON staff_contacts (user_id, staff_form_id)`,
  // Whoever had changed their number didn't find their form again.
  `UPDATE staff_forms SET interview_phone = (SELECT phone FROM users WHERE users.id = user_id)
    WHERE user_id IN (SELECT id FROM users)`,
])
// Forms that exist already get version 1; SQLite adds a NOT NULL column only with a default that
// isn't null.
schema('2026-12-24 15:58 staffForms', ['ALTER TABLE staff_forms ADD COLUMN version INTEGER NOT NULL DEFAULT 1'])
// The fifty are counted for the user, not for each form.
limited('staff_contacts', { of: 'user_id', most: 50, full: '最多填写50位联系人。' })
// interview_phone is a copy of the account's number, so it goes stale unless a change is carried
// over here. user_id is unique, so at most one form is touched.
whenNumberChanges(({ id, phone }) => db.run('UPDATE staff_forms SET interview_phone = ? WHERE user_id = ?', phone, id))

/**
 * A post's number begins with its department's: under(2, …) gives 201, 202 and so on. `checked`
 * relies on this prefix, so departments must stay below 10: a post 1001 of department 10 would
 * also begin with 1.
 */
const under = (parent: number, texts: string[]) => texts.map((text, at) => ({ value: parent * 100 + at + 1, text }))
dictionary('dict_staff_department', ['市场部', '客服部', '技术部'])
// The top level repeats the departments in the same order with the values 1 to 3; a department
// added above needs its branch here.
dictionary('dict_staff_post', [
  { value: 1, text: '市场部', children: under(1, ['商务经理', '活动策划', '新媒体运营']) },
  { value: 2, text: '客服部', children: under(2, ['客服专员', '客服主管']) },
  { value: 3, text: '技术部', children: under(3, ['前端工程师', '后端工程师', '测试工程师']) },
])
// New kinds belong at the end: the script in `showSchool` tests for '3', and 实习 stands third.
dictionary('dict_staff_job_type', ['全职', '兼职', '实习'])
dictionary('dict_staff_gender', ['男', '女'])
dictionary('dict_staff_skills', ['办公软件', '图片设计', '视频剪辑', '直播', '外语'])
dictionary('dict_staff_relation', ['父母', '配偶', '子女', '朋友'])

/**
 * These columns may be both added and edited. What is read but missing here, such as
 * interview_phone, version and is_end, can't be set by sending it.
 */
const written = [
  'staff_name',
  'staff_number',
  'gender',
  'birthday',
  'department',
  'post',
  'job_type',
  'school',
  'hire_date',
  'probation_end',
  'skills',
  'address',
  'introduction',
]

/**
 * Post 201 passes with department 2 and is refused with department 1. Without a post neither test
 * applies.
 */
function checked(form: ApplicationRecord) {
  const { department, post } = form
  // The entry has to be looked up first, because the prefix alone would let an invented 299
  // through for department 2.
  if (post && !hasEntry('dict_staff_post', post)) refuse('请重新选择岗位。')
  if (post && !text(post).startsWith(text(department))) refuse('所选岗位不属于该部门，请重新选择。')
}

/**
 * Both steps ask for the operations role. The result is used three times: spread into the form's
 * table, called again in its `removed`, and asked by the contacts for what an approver may read.
 */
const approval = approvedBy('YGXX', {
  table: 'staff_forms',
  name: '职工信息',
  nodes: [
    { name: '部门审核', role: roles.operations },
    { name: '人事审核', role: roles.operations },
  ],
  page: 'user',
})
table('YGXX', {
  table: 'staff_forms',
  columns: ['create_time', 'version', 'interview_phone', 'is_end', ...written],
  owner: ({ id }) => ({ user_id: id }),
  add: written,
  edit: written,
  long: { introduction: 500 },
  delete: true,
  unique: ['staff_number'],
  texts: {
    gender: 'dict_staff_gender',
    department: 'dict_staff_department',
    post: 'dict_staff_post',
    job_type: 'dict_staff_job_type',
    skills: 'dict_staff_skills',
  },
  // The number comes from the caller's account, as interview_phone is not among the columns that
  // may be added.
  defaults: ({ phone }) => ({ interview_phone: phone }),
  check: checked,
  ...approval,
  // Standing after the spread, this replaces the `removed` that came with `approval`, so it has to
  // call that one itself.
  removed(form) {
    // Whoever was to be called is known for this form only.
    const owner = '(SELECT apply_user_id FROM approvals WHERE id = ?)'
    // The applicant is looked up while the approvals row can still be read; without that row the
    // subquery gives NULL and no contact is deleted. Matching user_id as well as the form keeps
    // contacts of other users that name the same form id.
    db.run(`DELETE FROM staff_contacts WHERE user_id = ${owner} AND staff_form_id = ?`, form.id, form.id)
    approval.removed(form)
  },
})

/**
 * The photo field of the form uses the same name, so pictures are stored and shown under one key.
 */
const photos = 'file_ygxx'
showFilesOf(photos, applicantFor)

const contact = ['staff_form_id', 'contact_name', 'relation', 'contact_phone']
table('YGLXR', {
  table: 'staff_contacts',
  columns: ['create_time', ...contact],
  owner: ({ id }) => ({ user_id: id }),
  // Whoever may read a form because of its approval also reads its contacts. The first element is
  // a SELECT of form ids and the rest fill its placeholders, so they are passed on in the same
  // order. The join compares user_id too, so only contacts written by the form's own user appear.
  alsoReads(caller) {
    const [waiting, ...values] = approval.alsoReads(caller)
    return [
      `SELECT staff_contacts.id FROM staff_forms
       JOIN staff_contacts ON staff_contacts.user_id = staff_forms.user_id AND staff_form_id = staff_forms.id
       WHERE staff_forms.id IN (${waiting})`,
      ...values,
    ]
  },
  add: contact,
  edit: contact,
  delete: true,
  texts: { relation: 'dict_staff_relation' },
  // A contact can't stand alone: the form's id is asked for before the name and the number.
  check: ({ staff_form_id, contact_name, contact_phone }) => {
    typed(staff_form_id, '请从职工信息中添加联系人。')
    typed(contact_name, '请输入联系人姓名')
    if (!isMobileNumber(text(contact_phone))) refuse('联系人手机号格式不正确')
  },
})

/**
 * An approvals row alone is not enough: it must have an entry in approval_log. Any entry will do,
 * whatever was decided.
 */
const hasHandedIn = (userId: string) =>
  !!db.one(
    `SELECT 1 FROM approvals JOIN approval_log ON approval_id = approvals.id WHERE apply_user_id = ? AND code = 'YGXX'`,
    userId,
  )

/** Whoever works for the platform is asked for it until they have handed it in. What is sent back has a card of its own. */
const staffRoles = [...agentRoles, roles.operations]
// Returning nothing means no card. The roles are tested first, which spares the query for
// everybody else.
standingCard('staffForm', ({ id, roles: held }) => {
  if (!staffRoles.some((role) => held.includes(role)) || hasHandedIn(id)) return
  return {
    profile_picture: '/static/images/employees/visit_icon_01.png',
    title: '请填写职工信息',
    task_content: '您已在平台工作。请填写个人资料、岗位和紧急联系人，提交后由运营人员审批。',
    button_name: '去填写',
    button_path: '/pages_mine/user/user',
  }
})

/** The phone number is the account's and finds the form again, so it is shown and never typed. */
const person = ({ phone }: Caller) => [
  field('staff_name', '姓名', 'input', { ...needed, attributeLength: 20 }),
  field('staff_number', '工号', 'input', { ...needed, isOnly: 1, attributeLength: 12 }),
  field('interview_phone', '手机号', 'input', { inputIsEdit: 0, inputDefaultValue: phone }),
  field('gender', '性别', 'radio', fromDict('dict_staff_gender')),
  field('birthday', '出生日期', 'date', { inputValueParam: '<=0' }),
]

/** What a field does once it has a value, in a form that is being filled in. */
const script = (text: string) => ({ inputEventCondition: 'form', inputEventScript: text })

/**
 * The school is shown for job_type '3', 实习, and hidden otherwise. It runs on a change of job_type
 * and is also the form's fontScript.
 */
const showSchool = "hiddenOrShowFromValue('school', getFromValue('job_type').job_type === '3' ? 'show' : 'hidden')"
/**
 * A hire date of 2030-01-15 gives 2030-04-15, and 2030-11-30 gives 2031-02-28, as moment stops at
 * the end of a shorter month. An empty date leaves probation_end alone; any other overwrites what
 * was typed there.
 */
const endProbation = `
  var start = getFromValue('hire_date').hire_date
  if (!isEmpty(start)) setValue('probation_end', moment(start).add(3, 'months').format('YYYY-MM-DD'))`

/**
 * The post is tied to the department field here, and `checked` tests the pair again for requests
 * that don't come from this form.
 */
const work = [
  field('department', '部门', 'select', { ...needed, ...fromDict('dict_staff_department') }),
  field('post', '岗位', 'select', { ...needed, ...fromDict('dict_staff_post', 'department') }),
  field('job_type', '用工形式', 'radio', { ...fromDict('dict_staff_job_type'), ...script(showSchool) }),
  field('school', '在读学校'),
  field('hire_date', '入职日期', 'date', { inputDefaultValue: 0, ...script(endProbation) }),
  field('probation_end', '试用期至', 'date'),
  field('skills', '技能特长', 'checkbox', fromDict('dict_staff_skills')),
]

/**
 * Fields without a name have no column in staff_forms: the photo goes to the attached files,
 * contacts are YGLXR rows linked by staff_form_id, and the link only fills in `address`. The 500
 * for the introduction matches `long` in the table.
 */
const more = [
  field('', '证件照', 'photo', {
    ...needed,
    inputValueAddress: photos,
    inputValueRange: 'photo',
    inputDefaultValue: 2,
  }),
  field('', '紧急联系人', 'children', {
    ...needed,
    dictObjectElementValueTypeId: 'children',
    inputValueAddress: 'YGLXR',
    inputValueRange: 'staff_form_id',
  }),
  field('address', '常住地址'),
  field('', '用当前位置填写常住地址', 'hyperlink', { ...script("setLocation('address', '区域')"), inputIsEdit: 2 }),
  field('introduction', '个人简介', 'textarea', {
    inputWidth: 24,
    attributeLength: 500,
    showTip: '请介绍您的工作经历',
  }),
]

// Built anew for each caller because the phone field is filled with their own number.
describe('YGXX', (caller) => ({
  tableInfo: {
    code: 'YGXX',
    name: '职工信息',
    fkSpActivitiModelId: 'staff-form',
    isAllowVoiding: true,
    fontScript: showSchool,
  },
  formFields: [
    { type: '基本信息', children: person(caller) },
    { type: '岗位信息', children: work },
    { type: '补充资料', children: more },
  ],
  listFields: [],
}))

// The form edits `relation`, the dictionary's value, while the list shows `relation_name`, its
// text.
describe('YGLXR', () => ({
  tableInfo: { code: 'YGLXR', name: '紧急联系人' },
  formFields: [
    {
      type: '紧急联系人',
      children: [
        field('contact_name', '联系人姓名', 'input', { ...needed, attributeLength: 20 }),
        field('relation', '与本人关系', 'select', fromDict('dict_staff_relation')),
        field('contact_phone', '联系人手机号', 'input', { ...needed, attributeLength: 11 }),
      ],
    },
  ],
  listFields: [
    { dataIndex: 'contact_name', title: '姓名' },
    { dataIndex: 'relation_name', title: '关系' },
    { dataIndex: 'contact_phone', title: '手机号' },
  ],
  elements: ['btn-edit', 'btn-delete'],
  elementsConfig: [
    { elementId: 'btn-edit', elementName: '修改' },
    { elementId: 'btn-delete', elementName: '删除' },
  ],
}))

// Neither table has a foreign key to users, so nothing would cascade. The last statement removes
// the user's approvals of every kind, not only those of this form.
whenClosing(({ id }) => {
  for (const place of ['staff_forms', 'staff_contacts']) db.run(`DELETE FROM ${place} WHERE user_id = ?`, id)
  db.run('DELETE FROM approvals WHERE apply_user_id = ?', id)
})
