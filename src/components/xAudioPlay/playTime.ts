const twoDigits = (value: number) => `${Math.floor(value)}`.padStart(2, '0')

/** Seconds as "02:05"; minutes count on past the hour. */
export const playTime = (seconds: number) => `${twoDigits(seconds / 60)}:${twoDigits(seconds % 60)}`
