import type { Endpoint } from '@/model/records/endpoint'
import type { Module } from '@/model/records/module'
import type { RemoteAction } from '@/protocol/commands'

/** What the hold controls of a tile do. A touch prepares what the hold will send. */
export interface HoldHandlers {
  onHoldStart(): void
  onOpen(): void
  /** Cars only. */
  onLockHoldStart?(): void
  onLock?(): void
  /** Gates with several buttons only. */
  onButtonHoldStart?(button: RemoteAction): void
  onButton?(button: RemoteAction): void
}

export interface TileHandlers extends HoldHandlers {
  /** A tap on the tile or on its more button. */
  onPress(): void
  onLongPress?(): void
}

export interface TileProps extends TileHandlers {
  endpoint: Endpoint
  module: Module
  /** When it was last opened; null while nobody can tell. */
  lastUsedAt?: number | null
}

export interface ArrangedTileProps extends TileProps {
  /** The tiles are being put into order: they show what they are, and nothing to hold. */
  arranging?: boolean
}
