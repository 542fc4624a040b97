import { sendFiles } from '@/app/common/files/sendFiles'
import { unsentFiles } from '@/app/common/files/unsentFiles'
import { neededOffline } from '@/app/common/lazy/prefetch'
import { tellUnclear } from '@/app/common/records/reportUnclear'
import { alerting, quietly, sendOrLookUp, write, type OnRefused } from '@/app/common/records/write'
import { makeTurns } from '@/app/common/records/makeTurns'
import { asSend } from '@/app/common/records/sendOnce'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { ApiValue, Send } from '@/services/apiTypes'
import type { Attribute, Card, FieldValue, Id } from '@/services/records'
import { isEqual } from '@/store'
import { isValidMirror, targetIdOf } from '../store/links'
import { nowInSeconds } from './cardWriter'

/** A field's id or name. */
type FieldKey = number | string
type OnEntry = (entry: FieldValue) => void

interface FieldWrite {
  send: (card: Card) => Send
  /** What the field says if the write arrived though its answer got lost. */
  lookUp?: (card: Card) => Promise<FieldValue | null | undefined>
  done: (entry: FieldValue | null) => void
  failed?: OnRefused
}

const isOf =
  (key: FieldKey) =>
  ({ id, name }: { id: number; name: string }): boolean =>
    String(id) === String(key) || name === key

/** An answer may get lost as the server takes a new version: by then the code of this one is gone. */
const compare = neededOffline(() => import('./sentValues'))

/** What one field of a card is given is sent in order. */
interface FieldLine {
  inTurn: ReturnType<typeof makeTurns>
  /** The value given last. */
  last?: { value: unknown }
}
const lines = new WeakMap<Card, Map<FieldKey, FieldLine>>()

function lineOf(card: Card, field: FieldKey): FieldLine {
  const ofCard = lines.get(card) ?? new Map<FieldKey, FieldLine>()
  const line = ofCard.get(field) ?? { inTurn: makeTurns() }
  lines.set(card, ofCard.set(field, line))
  return line
}

/** Writes the values of single fields. Values and items are in the form that the server takes. */
export class FieldWrites extends Injectable(
  'cardModelStore',
  'cardReminderStore',
  'cardsService',
  'cardStore',
  'cardWriter',
  'currentUser',
  'storePushUpdater',
  'swalService',
) {
  /** An empty text clears the field. */
  setAttribute(card: Card, field: FieldKey, value: unknown, done?: () => void, failed?: OnRefused): void {
    if (value === '') return this.clearAttribute(card, field, done, failed)
    const send = ({ id }: Card) =>
      this.cardsService.set_attribute.prepare({ card_id: id, attr_id: field, value: value as ApiValue }).post
    const type = this.cardModelStore.getCardAvailableAttributes(card).find(isOf(field))?.type
    // The server hands that on to somebody else, who would be asked twice.
    const isCall = type === 'remote_action_btn'
    const before = card.attributes.find(isOf(field))?.value
    const line = lineOf(card, field)
    const former = line.last
    const given = (line.last = { value })
    const lookUp = async (held: Card) => {
      const { hasVoted, isStored } = await compare()
      const entry = await this.findEntry(held, field)
      // A later value of one's own takes the place of this one in any case.
      if (line.last !== given) return entry ?? null
      const isUntouched = isEqual(entry?.value ?? null, before ?? null)
      // A vote takes nothing from those of others.
      const isUnsaid = type === 'likes' && !hasVoted(this.currentUser.id, entry, value)
      if (isUnsaid || isUntouched || (former && isStored(entry?.value, former.value)))
        return quietly<FieldValue>(send(held))
      // Anything else is what somebody has entered since.
      return isStored(entry?.value, value) === false ? undefined : entry
    }
    const tell = failed ?? alerting()
    this.writeField(card, field, {
      send,
      lookUp: isCall ? undefined : lookUp,
      done: () => done?.(),
      failed: isCall ? tellUnclear(tell) : failed,
    })
  }

  /** Adds one item to the value, or several. */
  appendAttribute(card: Card, field: FieldKey, value: unknown, done?: OnEntry, failed?: OnRefused): void {
    const send = ({ id }: Card) =>
      this.cardsService.append_attribute.prepare({ card_id: id, attr_id: field, value: value as ApiValue })
        .post
    const lookUp = async (held: Card) => {
      const { hasItem } = await compare()
      const entry = await this.findEntry(held, field)
      return hasItem(entry, value) ? entry : undefined
    }
    this.writeField(card, field, { send, lookUp, done: (entry) => done?.(entry!), failed })
  }

  /** Takes one item out of the value. The last one is cleared, unless others have added some unheard. */
  popAttribute(card: Card, field: FieldKey, value: unknown, done?: () => void, failed?: OnRefused): void {
    const isLast = (entry?: FieldValue) => Array.isArray(entry?.value) && entry.value.length === 1
    // A write that is under way may add another, which clearing would take along.
    const mayBeLast = isLast(card.attributes.find(isOf(field))) && !this.cardStore.isLocked(card)
    const { clear_attribute, pop_attribute } = this.cardsService
    const send = ({ id }: Card) => {
      const address = { card_id: id, attr_id: field }
      const pop = pop_attribute.prepare({ ...address, value: value as ApiValue }).post
      const clear = clear_attribute.prepare(address).delete
      if (!mayBeLast) return pop
      if (this.storePushUpdater.isUpToDate(card)) return clear
      return asSend(async (options) => {
        const isAlone = await Promise.all([this.findEntry({ id }, field), compare()]).then(
          ([entry, { hasItem }]) => isLast(entry) && hasItem(entry, value),
          () => false,
        )
        return quietly<FieldValue | null>(isAlone ? clear : pop, options)
      })
    }
    const lookUp = async (held: Card) => {
      const { hasItem } = await compare()
      const entry = await this.findEntry(held, field)
      return hasItem(entry, value) ? undefined : (entry ?? null)
    }
    this.writeField(card, field, { send, lookUp, done: () => done?.(), failed })
  }

  clearAttribute(card: Card, field: FieldKey, done?: () => void, failed?: OnRefused): void {
    const line = lineOf(card, field)
    const given = (line.last = { value: null })
    const send = ({ id }: Card) =>
      this.cardsService.clear_attribute.prepare({ card_id: id, attr_id: field }).delete
    const lookUp = async (held: Card) => {
      const entry = await this.findEntry(held, field)
      if (line.last !== given) return entry ?? null
      return entry?.value == null ? null : undefined
    }
    this.writeField(card, field, { send, lookUp, done: () => done?.(), failed })
  }

  /** Uploads files, unless an earlier try has, and adds them to the field. */
  appendFilesAttribute(
    card: Card,
    field: FieldKey,
    files: readonly File[],
    done?: OnEntry,
    progress?: (percent: number) => void,
    failed?: OnRefused,
  ): void {
    const append = (ids: number[]) => this.appendAttribute(card, field, ids, done, failed)
    const earlier = unsentFiles.uploaded(files)
    if (earlier) return append(earlier)
    void write<{ id: number }[]>({
      send: sendFiles(card.project_id, files),
      options: { onProgress: progress },
      done: (uploaded) => {
        const ids = uploaded.map(({ id }) => id)
        unsentFiles.noteUploaded(files, ids)
        append(ids)
      },
      failed,
      alert: () => void this.swalService.error(_('An error occured while uploading your file')),
    })
  }

  /** The field as the server has it now. */
  private async findEntry(card: { id: Id }, field: FieldKey): Promise<FieldValue | undefined> {
    const found = await this.cardWriter.find(card)
    return found?.attributes.find(isOf(field))
  }

  private writeField(card: Card, field: FieldKey, { send, lookUp, done, failed }: FieldWrite): void {
    const { inTurn } = lineOf(card, field)
    this.cardWriter.write<FieldValue | null>(card, {
      failed,
      // When the answer was lost, the field is read. The next write waits for that, as it would change what is read.
      send: (held) =>
        asSend((options) =>
          inTurn(() => sendOrLookUp({ send: send(held), options, lookUp: lookUp && (() => lookUp(held)) })),
        ),
      save: (entry, held) => {
        const { cardStore } = this
        // A mirror shows the fields of another card, and follows it.
        const written = (isValidMirror(held) && cardStore.tryGet(targetIdOf(held))) || held
        // Other fields may have been written meanwhile.
        const others = written.attributes.filter((held) => !isOf(field)(held) && held.id !== entry?.id)
        const attributes = entry?.value == null ? others : [...others, entry]
        cardStore.update(written, { attributes, updated_at: nowInSeconds() })
        const isDate = (available: Attribute) => available.type === 'date' && isOf(field)(available)
        // Reminders that are tied to a date move with it.
        if (this.cardModelStore.getCardAvailableAttributes(held).some(isDate))
          void this.cardReminderStore.loader().loadForCard(held)
      },
      done: (written, entry) => {
        done(entry)
        this.refreshFormulas(written)
      },
    })
  }

  /** Nobody tells this device what they make of its own changes. It asks once, after the last of them. */
  private refreshFormulas(card: Card): void {
    const isFormula = ({ type }: Attribute) => type === 'formula'
    const mayAsk = this.cardStore.exists(card.id) && !this.cardStore.isLocked(card)
    if (mayAsk && this.cardModelStore.getCardAvailableAttributes(card).some(isFormula))
      this.cardWriter.reload(card)
  }
}
