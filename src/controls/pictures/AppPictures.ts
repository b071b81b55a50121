import icoFireGray from './activity/icoFireGray.svg'
import icoFireRed from './activity/icoFireRed.svg'
import icoHeadset from './activity/icoHeadset.svg'
import picBarChart from './activity/picBarChart.svg'
import picFire from './activity/picFire.svg'
import picLibrary from './activity/picLibrary.svg'
import picSandClock from './activity/picSandClock.svg'
import booknoteCover42 from './covers/booknoteCover42.svg'
import collectionCover42 from './covers/collectionCover42.svg'
import collectionCover73 from './covers/collectionCover73.svg'
import compilationCoverQor from './covers/compilationCoverQor.svg'
import compilationCoverVorla from './covers/compilationCoverVorla.svg'
import compilationDefaultCover from './covers/compilationDefaultCover.svg'
import compilationSharedCover73 from './covers/compilationSharedCover73.svg'
import courseCover42 from './covers/courseCover42.svg'
import defaultBookImage from './covers/defaultBookImage.svg'
import dummyCover from './covers/dummyCover.svg'
import emptyCover from './covers/emptyCover.svg'
import emptyImageCover from './covers/emptyImageCover.svg'
import librarySetCover152 from './covers/librarySetCover152.svg'
import profileDummyPhoto from './covers/profileDummyPhoto.svg'
import sectionCover from './covers/sectionCover.svg'
import syllabusCover from './covers/syllabusCover.svg'
import vocabularyCover from './covers/vocabularyCover.svg'
import faqPicQor from './editions/faqPicQor.svg'
import faqPicVorla from './editions/faqPicVorla.svg'
import qorAppName from './editions/qorAppName.svg'
import qorLogo from './editions/qorLogo.svg'
import vorlaAppName from './editions/vorlaAppName.svg'
import vorlaLogo from './editions/vorlaLogo.svg'
import aboutBenefitBooklet1 from './landing/aboutBenefitBooklet1.svg'
import aboutBenefitBooklet2 from './landing/aboutBenefitBooklet2.svg'
import aboutBenefitBooklet3 from './landing/aboutBenefitBooklet3.svg'
import aboutCarouselItem1 from './landing/aboutCarouselItem1.svg'
import aboutCarouselItem3 from './landing/aboutCarouselItem3.svg'
import carouselFrame1 from './landing/carouselFrame1.svg'
import carouselFrame2 from './landing/carouselFrame2.svg'
import carouselFrame3 from './landing/carouselFrame3.svg'
import headerPic1 from './landing/headerPic1.svg'
import vocabularyAssessment from './landing/vocabularyAssessment.svg'
import deleteBin from './messages/deleteBin.svg'
import multiCircles from './messages/multiCircles.svg'
import multiCirclesDark from './messages/multiCirclesDark.svg'
import picAccept from './messages/picAccept.svg'
import picAlertTriangle from './messages/picAlertTriangle.svg'
import picBook from './messages/picBook.svg'
import picBookmark from './messages/picBookmark.svg'
import picBooks2 from './messages/picBooks2.svg'
import picBulb from './messages/picBulb.svg'
import picCancel from './messages/picCancel.svg'
import picClosedBook from './messages/picClosedBook.svg'
import picFlyingBooks from './messages/picFlyingBooks.svg'
import picGarbage from './messages/picGarbage.svg'
import picLock from './messages/picLock.svg'
import picMail from './messages/picMail.svg'
import picNotification from './messages/picNotification.svg'
import picOff from './messages/picOff.svg'
import picOpenBook from './messages/picOpenBook.svg'
import picRead from './messages/picRead.svg'
import picSearch from './messages/picSearch.svg'
import picTest from './messages/picTest.svg'
import picTime from './messages/picTime.svg'
import picTocEmpty from './messages/picTocEmpty.svg'
import picWarn from './messages/picWarn.svg'
import picWin from './messages/picWin.svg'
import resetPasswordImg from './messages/resetPasswordImg.svg'
import aboutVorlaHeadphones from './unused/aboutVorlaHeadphones.svg'
import aboutVorlaIMac from './unused/aboutVorlaIMac.svg'
import aboutVorlaPromo from './unused/aboutVorlaPromo.svg'
import aboutVorlaPromoPortrait from './unused/aboutVorlaPromoPortrait.svg'
import aboutVorlaPromoSm from './unused/aboutVorlaPromoSm.svg'
import aboutVorlaTabletBook from './unused/aboutVorlaTabletBook.svg'
import aboutVorlaTabletCompilation from './unused/aboutVorlaTabletCompilation.svg'
import aboutVorlaTabletSearch from './unused/aboutVorlaTabletSearch.svg'
import booknoteCover from './unused/booknoteCover.svg'
import booknoteCover73 from './unused/booknoteCover73.svg'
import collectionCover from './unused/collectionCover.svg'
import compilationCover42 from './unused/compilationCover42.svg'
import compilationCover73 from './unused/compilationCover73.svg'
import compilationDefaultCover42 from './unused/compilationDefaultCover42.svg'
import compilationDefaultCover73 from './unused/compilationDefaultCover73.svg'
import compilationSharedCover42 from './unused/compilationSharedCover42.svg'
import courseCover from './unused/courseCover.svg'
import courseCover73 from './unused/courseCover73.svg'
import donationBgQor from './unused/donationBgQor.svg'
import donationBgVorla from './unused/donationBgVorla.svg'
import emptyFolder from './unused/emptyFolder.svg'
import fireworkAnimation from './unused/fireworkAnimation.svg'
import librarySetCover42 from './unused/librarySetCover42.svg'
import librarySetCover73 from './unused/librarySetCover73.svg'
import picAlert from './unused/picAlert.svg'
import picArrowBanner from './unused/picArrowBanner.svg'
import syllabusCover42 from './unused/syllabusCover42.svg'
import syllabusCover73 from './unused/syllabusCover73.svg'

/**
 * The URLs of the images that belong to the application. The number in a cover's name is its width in px. Most covers
 * without a number are 152 px wide, so some of them have a second name with this number. The images in the folder
 * `unused` are not shown at present.
 */
export const AppPictures = {
  vocabularyCover,
  defaultBookImage,
  sectionCover,
  booknoteCover,
  booknoteCover42,
  booknoteCover73,
  booknoteCover152: booknoteCover,
  collectionCover,
  collectionCover42,
  collectionCover73,
  collectionCover152: collectionCover,
  emptyCover,
  dummyCover,
  syllabusCover,
  syllabusCover42,
  syllabusCover73,
  syllabusCover152: syllabusCover,
  librarySetCover42,
  librarySetCover73,
  librarySetCover152,
  courseCover,
  courseCover42,
  courseCover73,
  courseCover152: courseCover,
  compilationCoverQor,
  compilationCoverVorla,
  compilationCover42,
  compilationCover73,
  compilationDefaultCover,
  compilationDefaultCover42,
  compilationDefaultCover73,
  compilationSharedCover42,
  compilationSharedCover73,
  emptyImageCover,
  profileDummyPhoto,

  carouselFrame1,
  carouselFrame2,
  carouselFrame3,
  aboutCarouselItem1,
  aboutCarouselItem3,
  aboutBenefitBooklet1,
  aboutBenefitBooklet2,
  aboutBenefitBooklet3,
  aboutVorlaIMac,
  aboutVorlaPromo,
  aboutVorlaPromoPortrait,
  aboutVorlaPromoSm,
  aboutVorlaHeadphones,
  aboutVorlaHeadphonesSm: aboutVorlaHeadphones,
  aboutVorlaTabletSearch,
  aboutVorlaTabletSearchSm: aboutVorlaTabletSearch,
  aboutVorlaTabletBook,
  aboutVorlaTabletBookSm: aboutVorlaTabletBook,
  aboutVorlaTabletCompilation,
  aboutVorlaTabletCompilationSm: aboutVorlaTabletCompilation,
  headerPic1,
  vocabularyAssessment,

  qorLogo,
  qorAppName,
  vorlaLogo,
  vorlaAppName,
  donationBgQor,
  donationBgVorla,
  faqPicQor,
  faqPicVorla,

  fireworkAnimation,
  emptyFolder,
  picAccept,
  picLock,
  deleteBin,
  picMail,
  resetPasswordImg,
  picArrowBanner,
  picGarbage,
  picAlertTriangle,
  picSearch,
  picRead,
  picBulb,
  picBook,
  picBookmark,
  picCancel,
  picTocEmpty,
  picOpenBook,
  picBooks2,
  picOff,
  picWarn,
  picTest,
  picTime,
  picWin,
  picFlyingBooks,
  picAlert,
  picClosedBook,
  multiCircles,
  multiCirclesDark,
  picNotification,

  picBarChart,
  picFire,
  picLibrary,
  picSandClock,
  icoFireGray,
  icoFireRed,
  icoHeadset,
} as const

export type PictureName = keyof typeof AppPictures
