/*
 * Registers the tour as a service and its steps through a factory function.
 */
import { module } from '@/app/registry'
import { OnboardingTour } from './onboardingTour'
import { makeOnboardingTourSteps } from './onboardingTourSteps'

export default module('onboarding')
  .service('onboardingTour', OnboardingTour)
  .factory('onboardingTourSteps', makeOnboardingTourSteps)
