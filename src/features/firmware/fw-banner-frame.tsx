import type { ReactNode } from 'react'

/** The pages, below the banner of a running firmware update. */
export function FwBannerFrame({ children }: { children: ReactNode }) {
  return children
}
