import { defineAsyncComponent, type Component } from 'vue'
import BackToLibraryControl from '@/controls/BackToLibraryControl.vue'
import AppNameControl from '@/layouts/toolbar/AppNameControl.vue'
import AvatarControl from '@/layouts/toolbar/AvatarControl.vue'
import BackFromPublicationControl from '@/layouts/toolbar/BackFromPublicationControl.vue'
import BackToAboutControl from '@/layouts/toolbar/BackToAboutControl.vue'
import BackToBookControl from '@/layouts/toolbar/BackToBookControl.vue'
import LogoControl from '@/layouts/toolbar/LogoControl.vue'
import RecentBookLabelControl from '@/layouts/toolbar/RecentBookLabelControl.vue'
import SingInControl from '@/layouts/toolbar/SingInControl.vue'
import SingUpControl from '@/layouts/toolbar/SingUpControl.vue'
import ToAboutIconControl from '@/layouts/toolbar/ToAboutIconControl.vue'
import ToLibraryIconControl from '@/layouts/toolbar/ToLibraryIconControl.vue'

/** The controls that the items name. What a guest does not find on the first page comes when it is shown. */
export const toolbarControls: Record<string, Component> = {
  AppNameControl,
  AvatarControl,
  BackFromPublicationControl,
  BackToAboutControl,
  BackToBookControl,
  BackToLibraryControl,
  LogoControl,
  RecentBookLabelControl,
  SingInControl,
  SingUpControl,
  ToAboutIconControl,
  ToLibraryIconControl,
  DownloadAppControl: defineAsyncComponent(() => import('@/layouts/toolbar/DownloadAppControl.vue')),
  OnboardingBackButtonControl: defineAsyncComponent(
    () => import('@/layouts/toolbar/OnboardingBackButtonControl.vue'),
  ),
  OnboardingPageTitleControl: defineAsyncComponent(
    () => import('@/layouts/toolbar/OnboardingPageTitleControl.vue'),
  ),
  OpenSearchControl: defineAsyncComponent(() => import('@/layouts/toolbar/OpenSearchControl.vue')),
  OpenSearchControlMid: defineAsyncComponent(() => import('@/layouts/toolbar/OpenSearchControlMid.vue')),
  ToCompilationControl: defineAsyncComponent(() => import('@/controls/ToCompilationControl.vue')),
  ToCompilationIconControl: defineAsyncComponent(
    () => import('@/layouts/toolbar/ToCompilationIconControl.vue'),
  ),
  ToolbarActivityControl: defineAsyncComponent(() => import('@/layouts/toolbar/ToolbarActivityControl.vue')),
  VocabularyAssessmentBackButtonControl: defineAsyncComponent(
    () => import('@/layouts/toolbar/VocabularyAssessmentBackButtonControl.vue'),
  ),
  VocabularyAssessmentPageTitleControl: defineAsyncComponent(
    () => import('@/layouts/toolbar/VocabularyAssessmentPageTitleControl.vue'),
  ),
}
