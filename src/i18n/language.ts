import { create } from 'zustand'
import { savedStore } from '@/lib/saved-store'
import { facts, storage } from '@/platform'
import { flavor } from './app-variant'

export const LANGUAGES = ['en', 'fa'] as const

export type AppLang = (typeof LANGUAGES)[number]

interface LangState {
  lang: AppLang
  setLang(lang: AppLang): void
}

export const useLangStore = create<LangState>()(
  savedStore(
    set => ({
      lang: facts.firstLanguage ?? flavor().defaultLang,
      setLang: lang => set({ lang }),
    }),
    {
      name: 'zemi-lang',
      storage,
      isKnown: ({ lang }) => LANGUAGES.some(known => known === lang),
      partialize: ({ lang }) => ({ lang }),
    },
  ),
)

export const isRtl = (lang: AppLang) => lang === 'fa'
