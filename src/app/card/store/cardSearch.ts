/*
 * Turns a typed query into a filter over the cards in the store. The extractors take marked parts
 * out of the text and file them under a key; the matcher of that key then tests each card, with
 * `_fallback` for fields that have no matcher of their own. The rest of the text is looked up in
 * the card store's text index. Matchers put card texts in lower case, so they rely on words that
 * arrive that way.
 */
import dayjs from '@/app/common/dates/dayjs'
import { parseDateRange, type DateValue } from '@/app/common/dates/dateValue'
import { Injectable } from '@/app/registry'
import type { Card, UserRef } from '@/services/records'
import {
  extractFlagFiltersFromString,
  extraxtRegexpFiltersFromString,
  Matchers,
  StoreSearch,
  type SearchOptions,
} from '@/store'

const todo = ['undecided', 'accepted', 'waiting']
const finished = ['dropped', 'completed', 'closed']
/**
 * A word that is no key here can still match as the id of a state, such as `waiting`.
 */
const wordsForStates: Record<string, readonly string[]> = {
  todo,
  finished,
  doing: ['in_progress'],
  done: ['completed'],
}

const compact = (text: string) => text.replace(/\s/g, '').toLowerCase()

function isDue(value: DateValue, period: string): boolean {
  // The end of a range decides: something that began yesterday and ends today is due today, not
  // past.
  const date = parseDateRange(value)?.end
  if (!date) return false
  const today = dayjs()
  if (period === 'past') return date.isBefore(today, 'day')
  if (period === 'today') return date.isSame(today, 'day')
  if (period === 'tomorrow') return date.isSame(today.add(1, 'day'), 'day')
  if (period === 'week') return date.isSame(today, 'week')
  if (period === 'later') return date.isAfter(today, 'day')
  // What is left is a year, month or day, matched as a prefix: 2020-05 takes in 2020-05-01.
  return date.format('YYYY-MM-DD').startsWith(period)
}

/** Searches the cards that are here: "#12 @me #Status:Done due:week state:todo some words". */
export class CardSearch extends Injectable(
  'cardGroupStore',
  'cardGroupTypeStore',
  'cardModelStore',
  'cardStore',
  'currentUser',
) {
  createSearch(query?: string): StoreSearch<Card> {
    return new StoreSearch(this.options, this.cardStore.textIndex).set(query)
  }

  /**
   * The patterns for `#` can't claim each other's text: a reference starts with a digit, a group
   * with a letter, and `#!active` with neither.
   */
  private readonly options: Partial<SearchOptions<Card>> = {
    autoTags: true,
    discardTags: ['due'],
    ignoreTextChars: ['@', '#'],
    extractors: [
      (text, filters) =>
        extraxtRegexpFiltersFromString(/#(\d+)/g, 'ref', text, filters, true, (found) => Number(found)),
      (text, filters) =>
        extraxtRegexpFiltersFromString(/#([a-z][a-z\u00c0-\u017f\d_:-]*)/gi, 'group', text, filters),
      (text, filters) => extractFlagFiltersFromString('#!active', 'active', text, filters),
      (text, filters) =>
        extraxtRegexpFiltersFromString(/@([a-z\u00c0-\u017f\d_-]+)/gi, 'user', text, filters),
      (text, filters) =>
        extraxtRegexpFiltersFromString(
          /due:(past|today|tomorrow|week|later|\d{4}(?:-\d\d){0,2})/gi,
          'due',
          text,
          filters,
          false,
        ),
    ],
    matchers: {
      ref: ({ ref }, refs: number[]) => refs.includes(ref),
      group: (card, words: string[]) => words.some((word) => this.isInGroup(card, word)),
      active: (card) => card.groups.some(({ id }) => !!this.cardGroupStore.tryGet(id)?.is_active),
      user: (card, names: string[]) => this.hasMembers(card, names),
      due: ({ attributes }, period: string) =>
        attributes.some(({ type, value }) => type === 'date' && isDue(value as DateValue, period)),
      state: ({ is_archived, state }, words: string[]) => {
        for (const word of words) {
          if (word === 'archived') return is_archived
          if (word === state || wordsForStates[word]?.includes(state)) return true
        }
        return false
      },
      // Each word must begin some label of the same field, though different words may be met by
      // different labels.
      labels: ({ attributes }, words: string[]) =>
        attributes.some(({ type, value }) => {
          const names = type === 'labels' ? ((value ?? []) as { name: string }[]) : []
          return words.every((word) => names.some(({ name }) => compact(name).startsWith(word)))
        }),
      // `-` stands for cards without a model. A name stands for the first model that fits it, and
      // if none fits, no card matches.
      model: ({ model_id }, [name]: string[]) =>
        name === '-'
          ? model_id === null
          : model_id !== null &&
            model_id === this.cardModelStore.query({ name: Matchers.matchStringFuzzy(name) }).first()?.id,
      // Field names lose their spaces, so `orderno:` reaches a field "Order No". Values that
      // aren't strings don't match, and of several words the last one counts.
      _fallback: ({ attributes }, words: string[], field) =>
        attributes.some(
          ({ name, value }) =>
            name.toLowerCase().replaceAll(' ', '') === field &&
            typeof value === 'string' &&
            value.trim().toLowerCase() === words.at(-1)?.trim().toLowerCase(),
        ),
    },
  }

  /** A word may name the group's type first. */
  private isInGroup({ groups, project_id }: Card, word: string): boolean {
    const [, typeName, title] = /^([^:]+):(.*)$/.exec(word) ?? []
    // When no type has that name, the whole word is compared with the titles, so a title with a
    // colon can still be found.
    const types = typeName ? this.cardGroupTypeStore.queryByName({ id: project_id }, typeName) : null
    const type = types?.first()
    return groups.some((membership) =>
      type
        ? membership.type_id === type.id && compact(membership.title ?? '') === title
        : compact(membership.title ?? '') === word,
    )
  }

  private hasMembers({ attributes }: Card, names: string[]): boolean {
    const wanted = names.map((name) => (name === 'me' ? this.currentUser.username.toLowerCase() : name))
    return attributes.some(({ type, value }) => {
      const members = type === 'members' ? ((value ?? []) as UserRef[]) : []
      return wanted.every((name) => members.some(({ username }) => username.toLowerCase().startsWith(name)))
    })
  }
}
