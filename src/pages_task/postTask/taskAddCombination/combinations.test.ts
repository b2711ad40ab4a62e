/*
 * Checks how picked files spread over the drafts, what is said about files that found no place,
 * and what is sent in the end. Each row gives the drafts, the place picked for, the files, the
 * resulting media and the expected message, if there is one.
 */
import { expect, test } from 'vitest'
import { emptyDraft, toSend, tooMany, whyLeftOut, withFiles, type Draft } from './combinations'

const file = (name: string) => ({ fileSrc: name, thumbUrl: `cover of ${name}` })
const full = (src: string): Draft => ({ content: '', src, videoSrc: '' })
/**
 * The video goes first, because src holds only its cover.
 */
const look = (drafts: Draft[]) => drafts.map(({ src, videoSrc }) => videoSrc || src)
const clips = (count: number) => Array.from({ length: count }, (_, at) => file(`${at + 1}.mp4`))

// For nine videos, five drafts have one free place and two more drafts fit under seven, so three
// videos are held and six left out. Nine pictures take one of two more, which makes ten.
test.each<[string, Draft[], number, ReturnType<typeof clips>, string[], problem?: string]>([
  ['a picture beside another', [full('a.png')], 0, [file('b.JPG')], ['a.png,b.JPG-original.jpg']],
  ['one video where it was picked for', [emptyDraft(), emptyDraft()], 1, clips(1), ['', '1.mp4']],
  [
    'three videos for two empty places',
    [full('a'), emptyDraft(), full('b'), emptyDraft(), full('c')],
    3,
    clips(3),
    ['a', '1.mp4', 'b', '2.mp4', 'c', '3.mp4'],
  ],
  [
    'nine videos, of which seven works hold three',
    [full('a'), full('b'), emptyDraft(), full('c'), full('d')],
    2,
    clips(9),
    ['a', 'b', '1.mp4', 'c', 'd', '2.mp4', '3.mp4'],
    tooMany.combinations,
  ],
  ['a picture from the picker of videos', [emptyDraft()], 0, [file('a.PNG')], ['a.PNG-original.jpg']],
  [
    'more pictures than a work can have',
    [full(Array.from({ length: 9 }, (_, at) => `${at}.png`).join())],
    0,
    [file('a.png'), file('b.png')],
    ['0.png,1.png,2.png,3.png,4.png,5.png,6.png,7.png,8.png,a.png-original.jpg'],
    tooMany.pictures,
  ],
])('%s', (_, drafts, place, files, expected, problem) => {
  const filled = withFiles(drafts, place, files)
  expect(look(filled)).toEqual(expected)
  // Looks at the filled drafts, not the old ones: a file counts as left out when no draft holds
  // it.
  expect(whyLeftOut(filled, files)).toBe(problem)
})

test('a video is sent as itself, not as its cover', () => {
  expect(
    toSend([
      { content: '茶', src: 'cover.jpg', videoSrc: 'a.mp4' },
      { content: '饼', src: 'a.png', videoSrc: '' },
    ]),
  ).toEqual([
    { copywriting_content: '茶', type: 1, view_content: 'a.mp4' },
    { copywriting_content: '饼', type: 0, view_content: 'a.png' },
  ])
})
