import { markdown } from '../src/app/common/text/markdown.ts'
import { compare, times } from './compare.ts'

/** Anybody can write a text that everybody has to read: four times as long, it may not take sixteen times as long. */
for (const word of ['www.', 'www.a/', '(www.a/']) {
  const reading = (count: number) => () => () => markdown.parse(word.repeat(count), {})
  compare(`reading "${word}" 16,000 times and 4,000 times`, times(reading(16_000), reading(4000)), 8)
}
