import { codePicture } from './codePicture'
import { mergeClips } from './mergeClips'
import { forgetPosition } from './photoPosition'
import { codeText, drawPromotion } from './promotionPicture'
import { sheet } from './sheet'
import { thumbnail } from './thumbnail'

/** All that works long. `core/beside.ts` has it done; lint keeps the libraries for it out of the requests. */
export const works = { codePicture, codeText, drawPromotion, forgetPosition, mergeClips, sheet, thumbnail }
