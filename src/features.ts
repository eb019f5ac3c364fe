import type { FeatureSource } from './core/registry.ts'

/** The areas of features, in the order in which they are asked. */
export const features: readonly FeatureSource[] = [
  common('tools'),
  first('dates'),
  common('browser'),
  first('share'),
  common('login'),
  first('home'),
  first('about'),
  common('preferences'),
  first('content'),
  first('media'),
  common('notifications'),
  // Before all that work with the user's address.
  common('addresses'),
  common('preview'),
  data('menuData', 'menu', 'cart'),
  data('galleryData', 'gallery'),
  data('newsData', 'rssfeed'),
  data('videoData', 'videodirectory'),
  data('loyaltyData', 'loyalty'),
  data('directoryData', 'directory', 'directoryHead', 'directoryList'),
  data('shopData', 'shopDepts', 'shopBrands', 'shopOffers'),
  data('chartData', 'chart'),
  {
    name: 'ordering',
    types: ['menu', 'cart'],
    needs: ['payment'],
    load: () => import('./ordering/feature.ts'),
  },
  { name: 'accountTab', types: ['account'], load: () => import('./account/pages/feature.ts') },
  { name: 'crmSignIn', types: ['user_integration'], load: () => import('./account/crm/feature.ts') },
  { name: 'gallery', types: ['gallery'], load: () => import('./gallery/feature.ts') },
  { name: 'news', types: ['rssfeed'], load: () => import('./news/feature.ts') },
  { name: 'quiz', types: ['quiz', 'quizHistory'], load: () => import('./quiz/feature.ts') },
  {
    name: 'webPage',
    types: ['webview'],
    needs: ['browser'],
    load: () => import('./webPage/feature.ts'),
  },
  { name: 'dynamicContent', types: ['dynamicContent'], load: () => import('./dynamicContent/feature.ts') },
  {
    name: 'scanning',
    types: ['loyalty', 'coupon', 'loyaltyCard', 'changer'],
    load: () => import('./scanning/feature.ts'),
  },
  { name: 'radio', types: ['streaming'], load: () => import('./media/radio/feature.ts') },
  { name: 'videos', types: ['videodirectory'], load: () => import('./media/videos/feature.ts') },
  { name: 'social', types: ['facebook', 'twitter'], load: () => import('./social/feature.ts') },
  { name: 'loyalty', types: ['loyalty'], load: () => import('./loyalty/feature.ts') },
  { name: 'vouchers', types: ['coupon', 'loyaltyCard'], load: () => import('./vouchers/feature.ts') },
  {
    name: 'directory',
    types: ['directory', 'directoryFavourites', 'directoryHead', 'directoryList', 'direction'],
    load: () => import('./directory/feature.ts'),
  },
  {
    name: 'directorySearch',
    types: ['directorySearch'],
    needs: ['directory', 'forms'],
    load: () => import('./directory/search/feature.ts'),
  },
  {
    name: 'shop',
    types: ['shopDepts', 'shopBrands', 'shopOffers', 'shopSearch', 'shopBasket'],
    needs: ['payment'],
    load: () => import('./shop/feature.ts'),
  },
  {
    name: 'training',
    types: ['mrw_training', 'mrw_fooddiary'],
    load: () => import('./training/feature.ts'),
  },
  {
    name: 'charts',
    types: ['chart', 'alerts', 'analyticsprofile'],
    load: () => import('./charts/feature.ts'),
  },
  { name: 'messages', types: ['messageCentre'], load: () => import('./messages/feature.ts') },
  {
    name: 'ownerTools',
    types: ['user_actions', 'user_analytics', 'user_crm', 'user_push'],
    needs: ['forms', 'messages'],
    load: () => import('./ownerTools/feature.ts'),
  },
  { name: 'appSwitcher', types: ['changer'], load: () => import('./appSwitcher/tab/feature.ts') },
  { name: 'events', types: ['event'], needs: ['payment'], load: () => import('./events/feature.ts') },
  {
    name: 'forms',
    types: ['form'],
    needs: ['records', 'composers'],
    load: () => import('./forms/feature.ts'),
  },
  {
    name: 'records',
    types: ['viewdata', 'datasummary'],
    needs: ['forms'],
    load: () => import('./forms/records/feature.ts'),
  },
  // No tab opens these by itself: forms do.
  { name: 'composers', types: [], load: () => import('./composers/feature.ts') },
  // Whoever takes money needs it.
  { name: 'payment', types: [], load: () => import('./payment/feature.ts') },
  // Screens that come at their first use; a patch may need their names before.
  { name: 'paymentForms', types: [], needs: ['forms'], load: () => import('./payment/formNames.ts') },
  { name: 'chartReport', types: [], load: () => import('./charts/report/names.ts') },
  { name: 'twitterClient', types: [], load: () => import('./social/client/feature.ts') },
  { name: 'addressPicker', types: [], load: () => import('./addresses/pickerNames.ts') },
  // No tab is of this type: the controls are fetched by it once the app stands.
  { name: 'controls', types: ['controls'], load: () => import('./ui/controls.ts') },
]

function first(name: keyof typeof import('./firstScreens.ts')): FeatureSource {
  const load = async () => ({ feature: (await import('./firstScreens.ts'))[name] })
  return { name, types: [], isCommon: true, isFirst: true, load }
}

function common(name: keyof typeof import('./common.ts')): FeatureSource {
  const load = async () => ({ feature: (await import('./common.ts'))[name] })
  return { name, types: [name], isCommon: true, load }
}

function data(name: keyof typeof import('./startData.ts'), ...types: string[]): FeatureSource {
  const load = async () => ({ feature: (await import('./startData.ts'))[name] })
  return { name, types, isData: true, load }
}
