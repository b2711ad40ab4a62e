/*
 * Registers two operator commands, one that moves the back end's clock and one that spoils a path.
 * Each checks what was sent, refuses what it can't read, and answers with the state that results.
 */
import { advanceClock, msAt, msOf, now, resetClock, setClock } from './clock'
import { clearFaults, playFault } from './faults'
import { operator } from './operator'
import { needed, text } from './read'
import { refuse } from './refuse'

operator(
  'POST clock',
  'Moves the clock: {"advance": "25h"}, {"now": "2027-01-05 08:00:00"} or {"reset": true}.',
  (sent) => {
    const [advance, moment] = [text(sent.advance), text(sent.now)]
    if (sent.reset) resetClock()
    else if (advance && msOf(advance)) advanceClock(msOf(advance))
    else if (moment && msAt(moment)) setClock(moment)
    else refuse('Give "advance" as 90s, 30m, 25h or 7d, "now" as "2027-01-05 08:00:00", or "reset" as true.')
    return { now: now() }
  },
)

operator(
  'POST fault',
  'Spoils a path until {"clear": true}: {"path": "/user/getStaff", "late": "5s", "answer": "none", "broken" or 500}.',
  (sent) => {
    if (sent.clear) {
      clearFaults()
      return { faults: [] }
    }
    const late = text(sent.late)
    if (late && !msOf(late)) refuse('Give "late" as 5s or 2m.')
    // Compared strictly, so the number 500 is found but the text "500" is not.
    const answer = [undefined, 'none', 'broken', 401, 403, 404, 500, 503, 504].find((one) => one === sent.answer)
    if (!late && !answer) refuse('Give "late", or "answer" as "none", "broken" or the status of a failure.')
    return { faults: playFault(needed(sent.path, 'Give the "path" to spoil.'), late || undefined, answer as 'none') }
  },
)
