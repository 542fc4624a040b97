import type { FunctionalComponent, Slots } from 'vue'

/**
 * A translated message whose placeholders are filled by the slots of their names, so that links and components can
 * stand in it though nothing is read as markup. A placeholder without a slot stays as it is written.
 *
 *     <FilledText :text="_('{actor} archived it')"><template #actor><UserAvatar … /></template></FilledText>
 */
const FilledText: FunctionalComponent<{ text: string }> = ({ text }, { slots }) => {
  const slotFor = (placeholder: string): Slots[string] =>
    Object.entries(slots).find(([name]) => `{${name.toLowerCase()}}` === placeholder.toLowerCase())?.[1]
  return text.split(/(\{\w+\})/).map((part) => slotFor(part)?.() ?? part)
}

FilledText.props = ['text']

export default FilledText
