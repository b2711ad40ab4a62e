/*
 * Keeps the resumes of talents and the skill labels they choose from, and answers the requests to
 * list, save, change and delete them. Endpoints reach rows through `owned`, narrowed to the
 * caller, and both saving and updating pass through `formOf`, which checks the fields and gives
 * them the names of the columns. Resumes hold copies of their labels, so deleting a label has to
 * go through the resumes too. The first resume saved becomes the default, and when the default is
 * deleted another one takes over.
 */
import {
  resumeLimits as limits,
  type Resume,
  type ResumeContent,
  type ResumeEducation,
  type ResumeRow,
  type SkillLabel,
} from '../../../contract/tasks/resumes'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { owned } from '../../core/owned'
import { fields, list, needed, text, whole } from '../../core/read'
import { limited } from '../../core/room'
import { addressesOf, filesInHtml } from '../files/addresses'
import { schema } from '../../core/schema'

/** What talents tell merchants about themselves. Education and labels stand in the record, as JSON. */
schema('resumes', [
  `CREATE TABLE resumes (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    resume_name TEXT NOT NULL,
    classification TEXT NOT NULL,
    avatar TEXT NOT NULL,
    nickname TEXT NOT NULL,
    gender INTEGER,
    start_time TEXT NOT NULL,
    end_time TEXT NOT NULL,
    advantages TEXT NOT NULL,
    personal_works TEXT NOT NULL,
    education TEXT NOT NULL,
    skills TEXT NOT NULL,
    selected_by_default INTEGER NOT NULL DEFAULT 0,
    update_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX resumes_of_user ON resumes (user_id, selected_by_default);
  CREATE TABLE skill_labels (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    label_name TEXT NOT NULL,
    UNIQUE (user_id, label_name)
  ) STRICT`,
])
// These ceilings hold for the tables as a whole. The endpoints below check the limits of the
// contract first, with messages of their own.
limited('skill_labels', { of: 'user_id', most: 100, full: '最多保存100个标签，请先删除不用的。' })
limited('resumes', { of: 'user_id', most: 50, full: '最多保存50份简历，请先删除不用的。' })

/**
 * A resume as it stands in the table, where both lists are still JSON text.
 */
interface Row extends Omit<Resume, 'resumeEducationInformationList' | 'personalSkillsList'> {
  education: string
  skills: string
}

/**
 * Parses without a check: it relies on both columns being written with JSON.stringify, as
 * `formOf`, the deletion of labels and `addResume` do. Whatever writes them in future must do the
 * same.
 */
const read = ({ education, skills, ...row }: Row): Resume => ({
  ...row,
  resumeEducationInformationList: JSON.parse(education) as ResumeEducation[],
  personalSkillsList: JSON.parse(skills) as SkillLabel[],
})

const resumes = owned<Row>('resumes', 'user_id')
const labels = owned<SkillLabel>('skill_labels', 'user_id')

/**
 * The default stands first, so of several resumes for one kind of work `resumeFor` picks the
 * default, if it is among them, and else the one with the lowest id.
 */
const byDefault = 'SELECT * FROM mine ORDER BY selected_by_default DESC, id'

/** The resume that goes along with an application: the one for this kind of work, else, if wanted, the default. */
export function resumeFor(caller: Caller, classification: string, orDefault: boolean): Resume | undefined {
  const all = resumes.of(caller).all(byDefault)
  const fitting = all.find((one) => one.classification === classification)
  // A default for another kind of work goes along only if the caller of this function asks for it.
  // Without it the result is undefined, and the application has no resume.
  const row = fitting ?? (orDefault ? all.find((one) => one.selected_by_default) : undefined)
  return row && read(row)
}

export function defaultResume(userId: string) {
  const row = db.one<Row>('SELECT * FROM resumes WHERE user_id = ? AND selected_by_default = 1', userId)
  return row && read(row)
}

// The list does without the long texts and the education; a single resume is read in full by its
// id.
endpoint('GET /resume/findResumeList', { for: 'user' }, (caller) =>
  resumes
    .of(caller)
    .page<ResumeRow>(
      {},
      'SELECT id, resume_name, classification, advantages, selected_by_default, update_time FROM mine ORDER BY id',
    ),
)

// The page shows the refusal itself.
endpoint('GET /resume/findResumeInfoById', { for: 'user' }, (caller, sent) =>
  read(resumes.of(caller).get(sent.resume_id, undefined, 400)),
)

/**
 * A text of exactly `most` characters passes. Nothing is cut: what is too long is refused.
 */
const within = (value: unknown, most: number, what: string) => {
  const given = text(value)
  return given.length > most ? refuse(`${what}最多${most}个字。`) : given
}

/**
 * Full hours from 00:00 to 23:00 only, with two digits: '09:00' passes, while '9:00', '09:30' and
 * '24:00' don't.
 */
const isHour = (value: string) => /^([01]\d|2[0-3]):00$/.test(value)
const hour = (value: unknown) => (isHour(text(value)) ? text(value) : refuse('您还没有选择工作时间哦~'))

function education(value: unknown): ResumeEducation {
  const given = fields(value)
  const [enrollment_time, graduation_time] = [whole(given.enrollment_time), whole(given.graduation_time)]
  // Both are years. Beginning and finishing in the same year is fine, so 2018 to 2018 passes and
  // 2018 to 2017 doesn't.
  if (enrollment_time < 1900 || graduation_time < enrollment_time) refuse('请选择正确的入学时间和毕业时间。')
  return {
    school: within(needed(given.school, '请填写学校'), limits.school, '学校名称'),
    educational_background: within(needed(given.educational_background, '请选择学历'), 20, '学历'),
    enrollment_time,
    graduation_time,
  }
}

function chosenLabels(caller: Caller, ids: unknown[]): SkillLabel[] {
  if (ids.length > limits.skills) refuse(`最多只能选择${limits.skills}个标签哦~`)
  const mine = labels.of(caller).all('SELECT id, label_name FROM mine')
  // Names come from the caller's own labels and not from the request. An id that isn't among them
  // is dropped silently, since flatMap leaves nothing of an empty list.
  return ids.flatMap((id) => mine.find((label) => label.id === text(id)) ?? [])
}

/** The form as it is stored. Whatever it leaves out is empty. */
function formOf(caller: Caller, sent: Record<string, unknown>, stored = { avatar: '', personal_works: '' }) {
  const educations = list(sent.resumeEducationList)
  if (educations.length > limits.educations) refuse(`教育经历最多${limits.educations}条。`)
  addressesOf(filesInHtml(text(sent.personal_works)), Infinity, filesInHtml(stored.personal_works).join())
  // Only the fields named here get through, so a request can't set the id, the owner or the
  // default by adding them. A gender other than 0 or 1 is stored as null and not refused.
  const written = {
    classification: needed(sent.classification, '您还没有选择简历类型哦~'),
    resume_name: within(sent.resume_name, 30, '简历名称'),
    nickname: within(needed(sent.nickname, '您的姓名还没有填写哦~'), limits.nickname, '姓名'),
    avatar: addressesOf(sent.avatar, 1, stored.avatar).join(),
    gender: ['0', '1'].includes(text(sent.gender)) ? Number(sent.gender) : null,
    start_time: hour(sent.start_time),
    end_time: hour(sent.end_time),
    advantages: within(sent.advantages, limits.advantages, '个人优势'),
    personal_works: within(sent.personal_works, limits.works, '能力展示'),
  } satisfies Omit<ResumeContent, 'resumeEducationInformationList' | 'personalSkillsList'>
  // `education` and `skills` are the columns, not the names in the request. `saveResume` compares
  // these texts with stored ones character by character, so the order of keys inside them must
  // stay stable.
  return {
    ...written,
    education: JSON.stringify(educations.map(education)),
    skills: JSON.stringify(chosenLabels(caller, list(sent.personal_skills))),
    update_time: now(),
  }
}

/**
 * Both endpoints that take the form need more room for these two fields.
 */
const long = { personal_works: limits.works, avatar: 500 }

endpoint('POST /resume/saveResume', { for: 'user', long }, (caller, sent) => {
  const mine = resumes.of(caller)
  const others = mine.all()
  const form = formOf(caller, sent)
  // Whoever sends it again, since the answer got lost, wants no second one.
  const same = others.find((one) =>
    Object.entries(form).every(([field, value]) => field === 'update_time' || one[field as keyof Row] === value),
  )
  // This stands before the limit: repeating the request that saved the last allowed resume gets
  // its id, and no refusal. `update_time` is left out of the comparison because it differs each
  // time.
  if (same) return same.id
  if (others.length >= limits.resumes) refuse('最多只能添加三个简历哟~')
  // Without a default nobody new could ever apply.
  const selected_by_default = !others.some((one) => one.selected_by_default)
  // True only if no resume of this user is the default yet, so a second one doesn't take the place
  // of the first.
  return mine.add({ ...form, selected_by_default }).id
})

/** The editor names only what was changed: the rest may have been changed on another phone. */
endpoint('POST /resume/updateResume', { for: 'user', long }, (caller, sent) => {
  const mine = resumes.of(caller)
  // The stored resume is turned back into the form of a request: the education gets its request
  // name, and the labels become ids.
  const { resumeEducationInformationList: resumeEducationList, personalSkillsList, ...known } = read(mine.get(sent.id))
  const stored = { ...known, resumeEducationList, personal_skills: personalSkillsList.map(({ id }) => id) }
  // What was sent overrides what is stored, and the whole is checked again. If only `nickname` is
  // sent, all other fields are written back as they were. `known` tells `formOf` which picture and
  // works the resume already has.
  return mine.change(sent.id, formOf(caller, { ...stored, ...sent }, known)).id
})

/**
 * One statement sets 1 for the chosen resume and 0 for all others of the user, so there is no
 * moment with two defaults.
 */
const makeDefault = (caller: Caller, id: string) =>
  db.run('UPDATE resumes SET selected_by_default = (id = ?) WHERE user_id = ?', id, caller.id)

endpoint('POST /resume/defaultResumeSettings', { for: 'user' }, (caller, sent) => {
  // The resume is looked up among the caller's own first. With an id that isn't theirs, the update
  // would match none of their rows as chosen and clear the default from all of them.
  makeDefault(caller, resumes.of(caller).get(sent.id).id)
  return null
})

endpoint('POST /resume/deleteResumeById', { for: 'user' }, (caller, sent) => {
  const mine = resumes.of(caller)
  // Read before the removal, since afterwards nothing tells whether the default has gone.
  const { id, selected_by_default } = mine.get(sent.resume_id)
  mine.remove(id)
  // Read after the removal, so `next` is a resume that still exists. When the last one goes, there
  // is no default until another is saved.
  const [next] = mine.all()
  if (selected_by_default && next) makeDefault(caller, next.id)
  return null
})

const allLabels = 'SELECT id, label_name FROM mine ORDER BY id'

endpoint('GET /resume/findSkillsLabelList', { for: 'user' }, (caller) => labels.of(caller).all(allLabels))

endpoint('POST /resume/saveSkillsLabe', { for: 'user' }, (caller, sent) => {
  const label_name = within(needed(sent.label_name, '请输入标签内容'), limits.label, '标签')
  const mine = labels.of(caller)
  const known = mine.all(allLabels)
  // The page says so by itself, unless an answer got lost.
  const same = known.find((label) => label.label_name === label_name)
  // As with resumes, a repeated request gets the known id before the limit can refuse it. It also
  // avoids the UNIQUE constraint on the name.
  if (same) return same.id
  if (known.length >= limits.labels) refuse(`最多只能添加${limits.labels}个标签。`)
  return mine.add({ label_name }).id
})

endpoint('POST /resume/deleteSkillsLabeById', { for: 'user' }, (caller, sent) => {
  labels.of(caller).remove(sent.id)
  const mine = resumes.of(caller)
  // Resumes store id and name of each label, and no foreign key clears them out of the JSON. Only
  // `skills` is handed over for the change, not a new `update_time`.
  for (const { id, skills } of mine.all()) {
    const kept = (JSON.parse(skills) as SkillLabel[]).filter((label) => label.id !== text(sent.id))
    mine.change(id, { skills: JSON.stringify(kept) })
  }
  return true
})

/**
 * Takes a user id in place of a caller and checks neither length nor number. The same name twice
 * for one user fails on the UNIQUE constraint.
 */
export function addLabel(userId: string, label_name: string) {
  const id = newId()
  db.insert('skill_labels', { id, user_id: userId, label_name })
  return id
}

/**
 * Stores the content as given, without the checks of `formOf`. If `selected_by_default` is left
 * out, the column's default of 0 applies, so whoever adds a user's only resume and wants it as the
 * default has to say so.
 */
export function addResume(userId: string, resume: ResumeContent & { selected_by_default?: number }) {
  const { resumeEducationInformationList, personalSkillsList, ...row } = resume
  const id = newId()
  const lists = {
    education: JSON.stringify(resumeEducationInformationList),
    skills: JSON.stringify(personalSkillsList),
  }
  // `row` is spread last, so its values win over those set before it.
  db.insert('resumes', { id, user_id: userId, update_time: now(), ...lists, ...row })
  return id
}
