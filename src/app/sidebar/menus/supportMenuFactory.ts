/*
 * Builds the help menu: guides, news, shortcuts, the tour and a way to reach support. The server's
 * settings decide that last part: a form slug gives a link to the form and a short message field,
 * else an address gives a mail link, else there is nothing. A message goes through `send`, which
 * opens a page to follow the request, or reports the failure and rejects.
 */
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { OptionsFormMenu, type OptionsFormMenuParams } from '@/app/common/options'
import { reportUnclear } from '@/app/common/records/reportUnclear'
import { quietly } from '@/app/common/records/write'
import { openExternal, reserveWindow } from '@/app/common/safe'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import { confirmationRoute, getFormURL } from '@/app/requests/addresses'
import { links } from '@/links'
import type { ApiFailure } from '@/services/apiTypes'
import type { Request } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    supportMenuFactory: SupportMenuFactory
  }
}
declare module '@/app/main/session/config' {
  interface ServerConfig {
    support_email?: string | null
    /** The public form that takes questions, in place of the address. */
    support_request_form_slug?: string | null
  }
}

export class SupportMenuFactory extends Injectable(
  'baseUrl',
  'config',
  'connectivity',
  'currentUser',
  'hotkeys',
  'navSidebar',
  'onboardingTour',
  'router',
  'swalService',
  'userService',
) {
  /**
   * The items are built anew whenever the inner function is called, so they follow the
   * configuration at that moment.
   */
  get(): MenuSpec {
    return { config: () => () => this.getItems() }
  }

  getItems(): MenuItemSpec[] {
    return [
      { label: _('User guides'), action: () => openExternal(this.config.help_site_url || links.help) },
      { label: _('Product updates'), action: () => openExternal(links.news) },
      { label: _('Keyboard shortcuts'), action: () => this.hotkeys.toggleSheet() },
      {
        label: _('Show workspace tour again'),
        // The tour can be repeated only by users whose `onboarded` list already names `project`.
        enabled: () => this.currentUser.onboarded?.includes('project'),
        action: () => this.showTour(),
      },
      ...this.contactItems(),
    ]
  }

  private showTour(): void {
    // A sidebar that lies over the page would cover what the tour points at, so it is closed
    // first.
    if (this.navSidebar.isOverPage) this.navSidebar.close()
    this.onboardingTour.start()
  }

  private contactItems(): MenuItemSpec[] {
    const { support_email, support_request_form_slug: slug } = this.config
    // The slug goes before the address: with both set, the mail link is not shown, and the address
    // serves only as advice when sending fails.
    if (slug) return this.formItems(slug)
    if (!support_email) return []
    const action = () => openExternal(`mailto:${support_email}`)
    return ['--', { label: _('Send an email to support'), offline: false, action }]
  }

  private formItems(slug: string): MenuItemSpec[] {
    // Shared by the link, the line and the form, so that they come and go together with the
    // connection.
    const enabled = () => !this.connectivity.offline
    const params: OptionsFormMenuParams = {
      btnLabel: _('Submit'),
      options: [
        {
          name: 'message',
          title: _('Quick contact support'),
          required: true,
          widget: 'text',
          widget_options: { placeholder: _('Write your question or feedback') },
        },
      ],
      // The promise has to be returned, as its rejection tells the form that the message was not
      // sent.
      onSubmit: ({ message }) => this.send(message as string),
    }
    return [
      {
        label: _('Open support form'),
        offline: false,
        enabled,
        action: () => openExternal(getFormURL({ slug })),
      },
      { label: '--', enabled },
      { component: OptionsFormMenu, params, enabled, resetAfterAction: true },
    ]
  }

  /** Rejected after a failure, so that the form keeps the message. */
  private async send(message: string): Promise<void> {
    // Reserved before the first wait, while the click still counts: browsers tend to block a
    // window that is opened later.
    const tracking = reserveWindow()
    try {
      const { token } = await quietly<Request>(this.userService.contact_support(message).post)
      tracking.open(this.baseUrl.ofPage(this.router.resolve(confirmationRoute(token!, 'support'))))
    } catch (failure) {
      // The reserved window has nothing to show after a failure, so it must not stay open.
      tracking.close()
      const { support_email } = this.config
      // Without an address the text is the first sentence alone, and the join adds no trailing
      // space.
      const advice = support_email ? [_('Please send an email to {support_email}', { support_email })] : []
      const text = [_('An error occured while contacting support.'), ...advice].join(' ')
      reportUnclear(() => void this.swalService.error(text))(failure as ApiFailure)
      throw failure
    }
  }
}
