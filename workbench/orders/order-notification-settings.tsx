/** Opens the settings of the new-order alert. */
export function OrderNotificationSettings() {
  return null;
}
