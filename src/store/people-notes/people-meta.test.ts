import { expect, test, vi } from 'vitest'
import { whenRestored } from '@/lib/saved-store'

test('notes on a person are changed field by field and outlive a restart', async () => {
  const { usePeopleMeta } = await import('./people-meta')
  const { setMeta } = usePeopleMeta.getState()
  setMeta('7', { category: 'staff', unit: '4' })
  await whenRestored(usePeopleMeta)
  setMeta('7', { alias: 'Doorman' })
  setMeta('7', { category: undefined })

  vi.resetModules()
  const { usePeopleMeta: restarted } = await import('./people-meta')
  await whenRestored(restarted)
  expect(restarted.getState().meta).toEqual({ '7': { alias: 'Doorman', unit: '4' } })
})
