/*
 * Builds the menus for an organisation's logo, cover image and colour, and for a team's colour and
 * icon. Colours and icons are saved through the action services, while a picture is uploaded
 * directly and its new address is then put into the store by hand. Each kind of picture has an
 * upload of its own, so their progress is shown separately. It has to be called where useServices
 * and useUpload work, and the organisation comes as a function so that it is read afresh.
 */
import { promiseTimeout } from '@vueuse/core'
import { useUpload } from '@/app/common/files/upload'
import { combinedWatch, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { colorPicker, iconItems } from '@/app/common/menu/lookItems'
import { forgettable } from '@/app/common/records/forgettable'
import { sendAgain } from '@/app/common/records/sendOnce'
import { _ } from '@/app/common/translation'
import { useServices } from '@/app/registry'
import { session } from '@/store'
import type { StoredOrg } from '../orgStore'
import type { StoredTeam } from '../teamStore'

/** An uploaded picture is not at its address at once. */
const PICTURE_DELAY = 500

/** The menus with which the look of an organisation and of a team is changed. */
export function useHeaderMenus(org: () => StoredOrg) {
  const { appContext, orgActions, organizationsService, orgStore, teamActions, teamStore } = useServices()
  const uploads = { logo: useUpload(), image_cover: useUpload() }

  /** Answers whether the server has agreed. */
  async function setPicture(field: keyof typeof uploads, file: File | null): Promise<boolean> {
    // No file means that the picture is removed, which is an ordinary update. A refusal rejects
    // here instead of answering false.
    if (!file) return orgActions.update(org(), { [field]: null }).then(() => true)
    // The session is noted before the upload, because the user may sign out or change during it;
    // an answer for the earlier session must not reach the store of the next.
    const { number } = session
    const request = organizationsService.update_org.prepare({ org_id: org().id, [field]: file })
    const answer = await uploads[field].upload<StoredOrg>(sendAgain(request.post))
    await promiseTimeout(PICTURE_DELAY)
    // Only the picture: the rest of the answer may be out of date by now.
    const key = `${field}_url` as const
    if (answer && number === session.number) orgStore.upsert(org(), { [key]: answer[key] })
    return !!answer
  }

  function picturePicker(field: keyof typeof uploads): MenuItemSpec {
    // Read when the menu is built, so a picture set later appears as the initial file only in a
    // new menu.
    const url = org()[`${field}_url`]
    return {
      filepicker: true,
      initialFile: url ? { url } : null,
      getProgress: () => uploads[field].progress.value,
      action: (_event, file) => setPicture(field, file),
      noCloseAfterAction: true,
      offline: false,
    }
  }

  const bannerCustomizationMenu = (): MenuSpec => ({
    options: { title: _('Banner customization') },
    config: [
      { subheader: _('Logo') },
      picturePicker('logo'),
      { subheader: _('Image') },
      picturePicker('image_cover'),
      { subheader: _('Color') },
      {
        ...colorPicker({
          // No colour is an empty text in the record but null in the picker; this line and the
          // next translate between the two.
          get: () => org().cover_color || null,
          save: (color) => void orgActions.update(org(), { cover_color: color ?? '' }),
          watch: combinedWatch(orgStore),
        }),
        hasColorPalette: true,
        offline: false,
      },
    ],
  })

  function teamCustomizationMenuConfig(team: StoredTeam): MenuSpec {
    // A cleared value is sent differently for the two fields: clearing the colour sends { color:
    // '' }, clearing the icon sends { icon: null }. Reading turns both into null for the picker.
    const look = (key: 'color' | 'icon', none: '' | null) => ({
      get: () => team[key] || null,
      // The app context is told only after the update has succeeded, so a refused change notifies
      // nobody.
      save: (value: string | null) =>
        forgettable(teamActions.update(team, { [key]: value || none }).then(() => appContext.notify())),
      watch: combinedWatch(teamStore),
    })
    return {
      config: [
        { subheader: _('Customize your team') },
        { ...colorPicker(look('color', '')), hasColorPalette: true, noColorColor: '#eee', offline: false },
        ...iconItems(look('icon', null), team.color),
      ],
    }
  }

  return { bannerCustomizationMenu, teamCustomizationMenuConfig }
}
