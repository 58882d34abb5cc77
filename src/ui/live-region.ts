/**
 * For a view that a screen reader tells by itself as it comes. A phone's heeds no role for that, and hears of nothing
 * in a view that has been merged into another.
 */
export const LIVE_REGION = {
  alert: { role: 'alert', 'aria-live': 'assertive', collapsable: false },
  status: { role: 'status', 'aria-live': 'polite', collapsable: false },
} as const
