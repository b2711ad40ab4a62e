import { facility } from './facility'
import { whileAsking } from './permissions'
import { PhoneError } from './phoneError'

export interface Place {
  province?: string
  city?: string
  district?: string
  street?: string
  streetNum?: string
  poiName?: string
}

/** In WGS-84 coordinates. */
export interface Position {
  latitude: number
  longitude: number
  /** From phones that know addresses by themselves. */
  address?: Place
}

export const positionErrors = {
  /** The user does not let the app know. */
  refused: 22,
  /** The phone's location service is switched off, or finds nothing. */
  unavailable: 2,
}

export interface Positioning {
  /** Rejects with a `code` of `positionErrors`, or without one when it took too long. */
  getPosition(): Promise<Position>
}

const longestWait = 10_000

const locate = () =>
  new Promise<Position>((resolve, reject) => {
    if (!navigator.geolocation) return reject(new PhoneError('无法定位', false, positionErrors.unavailable))
    navigator.geolocation.getCurrentPosition(
      ({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }),
      ({ code, message, PERMISSION_DENIED, POSITION_UNAVAILABLE }) => {
        const known: Record<number, number> = {
          [PERMISSION_DENIED]: positionErrors.refused,
          [POSITION_UNAVAILABLE]: positionErrors.unavailable,
        }
        reject(new PhoneError(message || '定位失败', false, known[code]))
      },
      { timeout: longestWait, maximumAge: 5000 },
    )
  })

/** Browsers count their own time from the answer to their question, which people can leave open. */
const longestQuestion = 20_000
const unanswered = () =>
  new Promise<never>((_, reject) => setTimeout(() => reject(new PhoneError('定位超时，请重试')), longestQuestion))

const browser: Positioning = {
  getPosition: () => whileAsking('location', () => Promise.race([locate(), unanswered()])),
}

export const { getPosition, provide: providePosition } = facility(browser)
