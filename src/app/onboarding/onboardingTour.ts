import { mountApart } from '@/app/common/layers/mountApart'
import { lazy } from '@/app/common/lazy'
import { Injectable } from '@/app/registry'
import type { Project } from '@/services/records'
import { session } from '@/store/session'
import { markAsOnboarded } from './markAsOnboarded'

declare module '@/app/registry' {
  interface Services {
    onboardingTour: OnboardingTour
  }
}
declare module '@/app/main/session/config' {
  interface ServerConfig {
    onboarding_tour_enabled?: boolean
  }
}

const TourPanel = lazy(() => import('./TourPanel.vue'), { placeholder: null, offline: false })
const Base = Injectable('config', 'currentUser', 'embedService', 'screensize')

/** A short tour of a workspace. Its panel belongs to no screen: it stays until it is closed. */
export class OnboardingTour extends Base {
  private removePanel?: () => void

  constructor(...standIns: ConstructorParameters<typeof Base>) {
    super(...standIns)
    session.onEnd(() => this.remove())
  }

  start(): void {
    this.removePanel ??= mountApart(document.body.appendChild(document.createElement('div')), TourPanel, {
      onClose: () => {
        this.remove()
        if (!this.isSeen) void markAsOnboarded('project')
      },
    })
  }

  /** Starts it for somebody who stands in a workspace of their own and hasn't seen it yet. */
  offer(project: Project, isEditable: boolean): void {
    const { config, currentUser, embedService, screensize } = this
    if (!config.onboarding_tour_enabled || embedService.enabled || screensize.isXS()) return
    if (this.isSeen || !currentUser.isOwnerOf(project)) return
    if (!project.is_template && (isEditable || !project.is_public)) this.start()
  }

  private get isSeen(): boolean {
    return !!this.currentUser.onboarded?.includes('project')
  }

  private remove(): void {
    this.removePanel?.()
    this.removePanel = undefined
  }
}
