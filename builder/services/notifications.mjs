/** What phones need for messages of the business, and for notifications of places. */
export const endpoints = {
  'POST services/pushNotification/registerDeviceWithPushProvider.php': () => ({
    body: { success: true, providerName: 'Any' },
  }),
  'POST services/getLocalNotifications.php': ({ form }) => ({
    body: { notifications: form.appcode.startsWith('wrenfold') ? [nearTheCafe] : [] },
  }),
}

const nearTheCafe = {
  id: 5,
  title: 'Wrenfold',
  message: 'The bread is just out of the oven, and you are round the corner.',
  trigger: 'arriving',
  locations: { circle: [{ lat: 53.9605, lng: -1.0795, circleRadius: 200 }] },
  velm: {
    notification_details: {
      notification_message: 'The bread is just out of the oven, and you are round the corner.',
      notification_region_id: 9,
      actions: null,
    },
  },
}
