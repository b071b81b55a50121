import type { Component } from 'vue'
import BackToLibraryControl from '@/controls/BackToLibraryControl.vue'
import { defineLateComponent } from '@/controls/defineLateComponent'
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
  DownloadAppControl: defineLateComponent(() => import('@/layouts/toolbar/controls/DownloadAppControl.vue')),
  FakeSearchControl: defineLateComponent(() => import('@/layouts/toolbar/controls/FakeSearchControl.vue')),
  OnboardingBackButtonControl: defineLateComponent(
    () => import('@/layouts/toolbar/controls/OnboardingBackButtonControl.vue'),
  ),
  OnboardingPageTitleControl: defineLateComponent(
    () => import('@/layouts/toolbar/controls/OnboardingPageTitleControl.vue'),
  ),
  OpenSearchControl: defineLateComponent(() => import('@/layouts/toolbar/controls/OpenSearchControl.vue')),
  OpenSearchControlMid: defineLateComponent(
    () => import('@/layouts/toolbar/controls/OpenSearchControlMid.vue'),
  ),
  SearchHeaderControl: defineLateComponent(
    () => import('@/layouts/toolbar/controls/SearchHeaderControl.vue'),
  ),
  SearchInsideBookControl: defineLateComponent(
    () => import('@/layouts/toolbar/controls/SearchInsideBookControl.vue'),
  ),
  ToCompilationControl: defineLateComponent(() => import('@/controls/ToCompilationControl.vue')),
  ToCompilationIconControl: defineLateComponent(
    () => import('@/layouts/toolbar/controls/ToCompilationIconControl.vue'),
  ),
  ToolbarActivityControl: defineLateComponent(
    () => import('@/layouts/toolbar/controls/ToolbarActivityControl.vue'),
  ),
  VocabularyAssessmentBackButtonControl: defineLateComponent(
    () => import('@/layouts/toolbar/controls/VocabularyAssessmentBackButtonControl.vue'),
  ),
  VocabularyAssessmentPageTitleControl: defineLateComponent(
    () => import('@/layouts/toolbar/controls/VocabularyAssessmentPageTitleControl.vue'),
  ),
}
