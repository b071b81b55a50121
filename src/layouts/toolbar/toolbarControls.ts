import type { Component } from 'vue'
import BackToLibraryControl from '@/controls/BackToLibraryControl.vue'
import { defineRetryingComponent } from '@/controls/defineRetryingComponent'
import AppNameControl from '@/layouts/toolbar/controls/AppNameControl.vue'
import AvatarControl from '@/layouts/toolbar/controls/AvatarControl.vue'
import BackFromPublicationControl from '@/layouts/toolbar/controls/BackFromPublicationControl.vue'
import BackToAboutControl from '@/layouts/toolbar/controls/BackToAboutControl.vue'
import BackToBookControl from '@/layouts/toolbar/controls/BackToBookControl.vue'
import LogoControl from '@/layouts/toolbar/controls/LogoControl.vue'
import RecentBookLabelControl from '@/layouts/toolbar/controls/RecentBookLabelControl.vue'
import SingInControl from '@/layouts/toolbar/controls/SingInControl.vue'
import SingUpControl from '@/layouts/toolbar/controls/SingUpControl.vue'
import ToAboutIconControl from '@/layouts/toolbar/controls/ToAboutIconControl.vue'
import ToLibraryIconControl from '@/layouts/toolbar/controls/ToLibraryIconControl.vue'

/**
 * The components of the toolbar items, by `controlName`. Those that a guest does not see on the first page are only
 * loaded when they are needed.
 */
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
  DownloadAppControl: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/DownloadAppControl.vue'),
  ),
  FakeSearchControl: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/FakeSearchControl.vue'),
  ),
  OnboardingBackButtonControl: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/OnboardingBackButtonControl.vue'),
  ),
  OnboardingPageTitleControl: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/OnboardingPageTitleControl.vue'),
  ),
  OpenSearchControl: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/OpenSearchControl.vue'),
  ),
  OpenSearchControlMid: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/OpenSearchControlMid.vue'),
  ),
  SearchHeaderControl: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/SearchHeaderControl.vue'),
  ),
  SearchInsideBookControl: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/SearchInsideBookControl.vue'),
  ),
  ToCompilationControl: defineRetryingComponent(() => import('@/controls/ToCompilationControl.vue')),
  ToCompilationIconControl: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/ToCompilationIconControl.vue'),
  ),
  ToolbarActivityControl: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/ToolbarActivityControl.vue'),
  ),
  VocabularyAssessmentBackButtonControl: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/VocabularyAssessmentBackButtonControl.vue'),
  ),
  VocabularyAssessmentPageTitleControl: defineRetryingComponent(
    () => import('@/layouts/toolbar/controls/VocabularyAssessmentPageTitleControl.vue'),
  ),
}
