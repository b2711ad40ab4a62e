import type { Caller } from './caller'
import { db, name, type Value } from './database'
import { letPass, undisturbed } from './passing'
import { refuse } from './refuse'

type Sent = Record<string, unknown>

/** One line of a record's life: in which state, at which request and whose, it goes on to which. */
interface Step<Item, State, Request, Who> {
  from: State | readonly State[]
  request: Request
  /** One of the named relations to the record, or "time" for what happens when a deadline has passed. */
  who: Who | 'time'
  to: State
  /** What happens besides. Columns it answers are stored with the new state; a refusal undoes the step. */
  does?: (record: Item, sent: Sent, caller?: Caller) => Record<string, Value> | void
}

interface Place<Item, State, Who extends string> {
  table: string
  /** The column that holds the state. Its type has to know every state that the steps name. */
  column: { [Name in keyof Item]: [State] extends [Item[Name]] ? Name : never }[keyof Item] & string
  /** Who somebody is to a record. */
  who: Record<Who, (record: Item, caller: Caller) => boolean>
}

/**
 * The life of a record as one table that a person can read. What the table doesn't list is refused:
 *
 *     const takes = life({ table: 'takes', column: 'state', who: { talent: (take: Take, me: Caller) => take.user_id === me.id } }, [
 *       { from: 10, request: 'submit', who: 'talent', to: 20, does: (take, sent) => ({ work: text(sent.work) }) },
 *       { from: 20, request: 'accept unseen', who: 'time', to: 30, does: pay },
 *     ])
 *     takes.ask(caller, id, 'submit', sent)
 */
export function life<
  Item extends { id: string },
  Who extends string,
  const State extends Value,
  Request extends string,
>({ table, column, who }: Place<Item, State, Who>, steps: readonly Step<Item, State, Request, Who>[]) {
  function take(id: string, request: Request, sent: Sent, caller?: Caller) {
    const record =
      db.one<Item>(`SELECT * FROM ${name(table)} WHERE id = ?`, id) ?? refuse('没有找到这条记录，请返回后重试。')
    const state = (record as Record<string, unknown>)[column]
    const allowed = steps.filter((step) => {
      if (step.request !== request) return false
      return caller ? step.who !== 'time' && who[step.who](record, caller) : step.who === 'time'
    })
    if (!allowed.length) refuse('您没有权限进行此操作。')
    const step =
      allowed.find(({ from }) => [from].flat().includes(state as State)) ?? refuse('状态已变化，请查看最新内容。')
    undisturbed(() =>
      db.transaction(() => {
        db.update(table, id, { [column]: step.to })
        db.update(table, id, step.does?.(record, sent, caller) ?? {})
      }),
    )
    return db.one<Item>(`SELECT * FROM ${name(table)} WHERE id = ?`, id)!
  }

  return {
    /** Takes the step this caller asks for, and answers the record as it is then. */
    ask(caller: Caller, id: string, request: Request, sent: Sent = {}) {
      letPass(table, id)
      return take(id, request, sent, caller)
    },
    /** Takes a step of time, or one of the operator's; whoever reads the record calls it when the deadline has passed. */
    pass: (id: string, request: Request, sent: Sent = {}) => take(id, request, sent),
  }
}
