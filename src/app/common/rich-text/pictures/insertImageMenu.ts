/*
 * Builds the tabs of the menu that inserts pictures, and takes picked files through their upload.
 * A file is marked in `picked` as it goes from waiting to sending, and `fieldsOf` decides whether
 * it is sent to the project alone or into a field of the card. Uploads are remembered by file, so
 * a second request joins the first. A result reaches the text through `insert` and a failure goes
 * to `failed`, while existing files and typed addresses are inserted without an upload.
 */
import { shallowRef } from 'vue'
import { services } from '@/app/registry'
import type { OnFailure } from '@/services/apiTypes'
import type { Attribute, Card, StoredFile } from '@/services/records'
import { sendFiles } from '../../files/sendFiles'
import { reportUploadFailure, upload } from '../../files/upload'
import { countAsWriting } from '../../records/underWay'
import { combinedWatch, type MenuSpec, type MenuTabSpec } from '../../menu'
import { _ } from '../../translation'
import type { PickedFiles } from './pickedPictures'
import type { Picture } from './uploadingImage'

interface Insertion {
  /** Without one, only addresses can be inserted. */
  card?: Card
  pasted?: File
  picked: PickedFiles
  /** Also closes the menu, if it is still open. */
  insert: (picture: Picture, file?: File) => void
  /** The upload of a picked one has failed. `tell` ends once the user has read that. */
  failed: (file: File, tell: () => Promise<unknown>) => unknown
}

const files = { type: 'files' } as const
const isPicture = ({ type }: File) => type.startsWith('image/')
const toPicture = (stored: StoredFile, file: File): Picture => ({ ...stored, isImage: isPicture(file) })

type Upload = (
  card: Card,
  file: File,
  failed: Insertion['failed'],
  onProgress?: (percent: number) => void,
) => Promise<Picture | undefined>

/** Where files are to be attached, also at another try. */
export const fieldsOf = new WeakMap<File, Attribute | undefined>()

const uploadToCard: Upload = async ({ project_id }, file, failed, onProgress) => {
  // The message is handed over as a function, so `failed` can first put the file back among the
  // waiting ones, and decides whether the user is told at all.
  const onFailure: OnFailure = (failure) => void failed(file, () => reportUploadFailure(failure))
  const stored = await upload<StoredFile[]>(sendFiles(project_id, [file]), { onProgress, onFailure })
  // One file was sent, so the first entry is its own. No entry gives undefined, which counts as a
  // failure.
  return stored?.[0] && toPicture(stored[0], file)
}

const uploadToField: Upload = (card, file, failed, onProgress) =>
  new Promise((resolve) => {
    // The answer holds the value of the whole field, of which the last entry is taken as the new
    // file.
    const attached = ({ value }: { value: unknown }) =>
      resolve(toPicture((value as StoredFile[]).at(-1)!, file))
    const notAttached = () => {
      // Those who await this go on only after the current code has run, so `failed` has already
      // changed the file's state when they look at it.
      resolve(undefined)
      const { swalService } = services
      const text = _('An error occured while uploading your file')
      void failed(file, () => swalService.error(text).catch(() => {}))
    }
    // `uploadPicture` comes here only for a file that has a field.
    const { id } = fieldsOf.get(file)!
    services.cardActions.appendFilesAttribute(card, id, [file], attached, onProgress, notAttached)
  })

/** What this page is uploading, or has uploaded. */
const uploads = new WeakMap<File, Promise<Picture | undefined>>()
/**
 * True from the start of an upload, not just from its end, and false again once it has failed.
 */
export const isUploaded = (file: File): boolean => uploads.has(file)

/** Answers nothing when it failed. Whoever else asks for the same file meanwhile, or later, gets the same answer. */
export const uploadPicture: Upload = (card, file, failed, onProgress) => {
  const begin = () => (fieldsOf.get(file) ? uploadToField : uploadToCard)(card, file, failed, onProgress)
  // Whoever joins a running upload gets its result, but their `failed` and `onProgress` are not
  // called: those of the first caller stay in use.
  const uploading = uploads.get(file) ?? begin()
  uploads.set(file, uploading)
  // A failure is forgotten, so that another try sends the file again and doesn't get the old
  // answer.
  void uploading.then((picture) => picture || uploads.delete(file))
  return uploading
}

function uploadTab(card: Card, { pasted, picked, insert, failed }: Insertion): MenuTabSpec {
  const nothing = { name: _('Nothing') }
  // A file that was sent before begins with the field it was meant for.
  let field = pasted && fieldsOf.get(pasted)
  const file = shallowRef(pasted ?? null)
  /** Null while nothing is under way. */
  const progress = shallowRef<number | null>(null)

  function choose(chosen: File | null): void {
    // Taking the former file out of `picked` also keeps its upload, if one is still under way,
    // from being inserted by `done`.
    if (file.value) picked.delete(file.value)
    if (chosen) picked.set(chosen, 'waiting')
    file.value = chosen
  }
  // A file that waits from an earlier try keeps its state, since a pasted one can be given up when
  // the menu closes.
  if (pasted && !picked.has(pasted)) picked.set(pasted, 'pasted')

  function send(sent: File): void {
    const onProgress = (percent: number) => (progress.value = percent)
    const done = (picture?: Picture) => {
      // Cleared after a failure as well, which frees the button for another try.
      progress.value = null
      // It may have been removed from the picker, or given up, meanwhile.
      if (picture && picked.get(sent) === 'sending') insert(picture, sent)
    }
    // Field and state have to be set before the upload begins: `uploadPicture` reads the field at
    // once, and `done` inserts only what is still marked as sending.
    fieldsOf.set(sent, field)
    picked.set(sent, 'sending')
    // Zero already counts as under way, so the button is disabled before the first report of
    // progress.
    onProgress(0)
    countAsWriting(uploadPicture(card, sent, failed, onProgress).then(done))
  }

  return {
    title: _('Upload'),
    isInline: true,
    items: () => [
      { subheader: _('Attach to'), help: _('Whether to attach files to a field when uploading them.') },
      {
        selectbox: true,
        label: _('Attach to'),
        selectOptions: [nothing, ...services.cardModelStore.getCardAvailableAttributes(card, files)],
        optionsLabelProperty: 'name',
        defaultValue: field ?? nothing,
        // `nothing` is made once for the tab, so comparing by identity holds each time the items
        // are built.
        select: (choice) => (field = choice === nothing ? undefined : (choice as Attribute)),
      },
      '--',
      {
        filepicker: true,
        initialFile: () => file.value,
        getProgress: () => progress.value,
        getIsLoading: () => progress.value !== null,
        action: (_event, chosen) => choose(chosen),
        noCloseAfterAction: true,
      },
      {
        label: _('Upload and insert'),
        icon: 'bi-upload',
        offline: false,
        focusOnLoad: !!pasted,
        disabled: () => !file.value || progress.value !== null,
        action: () => file.value && send(file.value),
        noCloseAfterAction: true,
      },
    ],
  }
}

function existingFilesTab(card: Card, { insert }: Insertion): MenuTabSpec {
  return {
    title: _('From existing files'),
    isInline: true,
    items() {
      // Gathers the pictures of all file fields of the card; a field without a value adds none.
      const images = services.cardModelStore
        .getCardAttributes(card, files)
        .flatMap(({ value }) => (value as StoredFile[] | null) ?? [])
        .filter(({ isImage }) => isImage)
        .map(({ url, name }) => ({ url, caption: name }))
      if (!images.length) return [{ desc: _("You haven't attached any images to this card yet") }]
      return [
        {
          imagepicker: true,
          images,
          numberByRow: 2,
          // No file is passed along, as there is no entry in `picked` to clear.
          action: (_event, { url, caption }) => insert({ url, name: caption }),
        },
      ]
    },
  }
}

function addressTab({ insert }: Insertion): MenuTabSpec {
  const address = shallowRef('')
  // An input of blanks alone inserts nothing; other addresses go in trimmed.
  const insertTyped = () => address.value.trim() && insert({ url: address.value.trim() })
  return {
    title: _('Using Url'),
    isInline: true,
    items: () => [
      { subheader: _('Paste an URL here') },
      {
        input: true,
        placeholder: 'https://',
        defaultValue: address.value,
        allowUnchagedDefaultValue: true,
        focusOnLoad: true,
        onChange: (typed: string) => (address.value = typed),
        reset: () => (address.value = ''),
        submit: insertTyped,
      },
      { label: _('Insert'), icon: 'bi-image', disabled: () => !address.value.trim(), action: insertTyped },
    ],
  }
}

/** For one opening of the menu. */
export function insertImageMenu(insertion: Insertion): MenuSpec {
  const { card, pasted } = insertion
  const title = pasted && !isPicture(pasted) ? _('Attach files') : _('Insert image')
  const options = { title, withTabs: true } as const
  if (!card) return { config: [addressTab(insertion)], options }

  const { cardModelStore } = services
  return {
    config: [uploadTab(card, insertion), existingFilesTab(card, insertion), addressTab(insertion)],
    options: {
      ...options,
      // `loaded` is called after a failure too, so a failed request doesn't leave the menu
      // waiting.
      fetchData: (loaded) => cardModelStore.loader().getForCard(card).then(loaded, loaded),
      watch: combinedWatch(card, cardModelStore),
    },
  }
}
