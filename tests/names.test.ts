import { expect, test } from './test'

test.use({ signedInAs: '989121110001' })

/** Each with a text that shows when the page has all it needs. */
const PAGES = {
  '/': 'View all',
  '/activity': 'Earlier',
  '/people': 'Neda Karimi',
  '/user/3': 'Recent unlocks',
  '/invite': 'Access ends',
  '/profile': 'Sign out',
  '/notifications': 'Mark all as read',
  '/devices': 'Zemi Sense on Entrance',
  '/edit-device?id=5': 'Activity for this device',
  '/bluetooth-unlock': 'Notifications on',
  '/sensor?id=5': 'Update Zemi Sense',
  '/pair-parking?id=5&endpoint=52': 'Then tap Connect in less than 5 seconds.',
  '/transmitter?id=5': 'Enter the PIN Zemi gave you.',
  '/add-sensor': 'No Zemi Hub can take Zemi Sense yet',
}

test('a screen reader finds no control without a name', async ({ page }) => {
  for (const [path, text] of Object.entries(PAGES)) {
    await page.goto(path)
    await expect(page.getByText(text, { exact: true })).toBeVisible()
    for (const role of ['button', 'link', 'switch', 'checkbox', 'radio', 'textbox'] as const)
      await expect(page.getByRole(role, { name: /^\s*$/ }), `${role} on ${path}`).toHaveCount(0)
  }
})
