/**
 * The native side of react-native-worklets and reanimated. Values cross between the app's engine and the UI thread's as
 * the C++ of both packages carries them: a worklet that calls what it may not call fails here as it does on a phone.
 */
import type { Clock } from './clock.ts'
import type { Engine, Foreign } from './engine.ts'

/** The number of the UI thread's engine, as in worklets' RuntimeKind. */
const UI = 2
const FRAME_MS = 16

/** What an animation of a view that comes, moves or goes is told. */
const LAYOUT = Object.fromEntries(
  ['Width', 'Height', 'OriginX', 'OriginY', 'GlobalOriginX', 'GlobalOriginY', 'BorderRadius'].flatMap(
    name => [
      [`target${name}`, 100],
      [`current${name}`, 90],
    ],
  ),
)

/** What a reference stands for: makes the value in that engine. */
interface Carried {
  to(engine: Engine): Foreign
}

/** A function that is no worklet can only be called where it comes from. */
interface Remote extends Carried {
  fun: Foreign
  home: Engine
}

/** A value that both threads read and write. */
interface Shared extends Carried {
  get(where: Engine): Foreign
  set(next: Foreign): void
}

interface Surroundings {
  app: Engine
  /** The engine of the UI thread. */
  ui: Engine
  clock: Clock
  /** Hears of every error there. */
  fail(error: unknown): void
}

export function createWorklets({ app, ui, clock, fail }: Surroundings) {
  const carried = new WeakMap<object, Carried>()

  function content(reference: Foreign): Carried {
    if (reference === undefined) return plain(undefined)
    const value = Object(reference) === reference && carried.get(reference)
    if (!value) throw new Error(`[Worklets] ${String(reference).slice(0, 80)} can't cross between threads`)
    return value
  }

  const plain = (value: Foreign): Carried => ({ to: () => value })

  /** What is kept is made once in each engine. */
  function kept(make: Carried['to']): Carried {
    const made = new Map<Engine, Foreign>()
    return {
      to(engine) {
        if (!made.has(engine)) made.set(engine, make(engine))
        return made.get(engine)
      },
    }
  }
  const value = (make: Carried['to'], isKept?: boolean) => (isKept ? kept(make) : { to: make })

  function object(references: Foreign, isKept?: boolean) {
    const parts = Object.entries(references).map(([key, part]) => [key, content(part)] as const)
    return value(engine => {
      const copy = engine.own({})
      for (const [key, part] of parts) copy[key] = part.to(engine)
      return copy
    }, isKept)
  }

  function array(references: Foreign, isKept?: boolean) {
    const parts = Array.from(references, content)
    return value(engine => engine.own(parts.map(part => part.to(engine))), isKept)
  }

  function worklet(references: Foreign, isKept?: boolean) {
    const parts = object(references)
    return value(engine => engine.global.__valueUnpacker(parts.to(engine), 'Worklet'), isKept)
  }

  function remote(fun: Foreign, home: Engine): Remote {
    const self: Remote = {
      fun,
      home,
      to(engine) {
        if (engine === home) return fun
        const stub = engine.global.__remoteFunctionUnpacker(fun.name || undefined)
        carried.set(stub, self)
        return stub
      },
    }
    return self
  }

  const microtasks: (() => void)[] = []
  function onUI(run: () => Foreign) {
    try {
      const result = run()
      while (microtasks.length > 0) microtasks.shift()!()
      return result
    } catch (error) {
      fail(error)
    }
  }

  /** `__workletsModuleProxy` of one engine. */
  function proxyFor(engine: Engine): Foreign {
    const reference = (meaning: Carried) => {
      const made = engine.own({ __serializableRef: true })
      carried.set(made, meaning)
      return made
    }
    const asPlain = (given: Foreign) => reference(plain(given))
    const shared = (made: Foreign) => carried.get(made) as Shared

    return {
      loadUnpackersWithCode(...unpackers: string[]) {
        for (let i = 0; i < unpackers.length; i += 3) ui.run(unpackers[i]!, 'unpacker')()
      },
      createSerializableString: asPlain,
      createSerializableNumber: asPlain,
      createSerializableBoolean: asPlain,
      createSerializableBigInt: asPlain,
      createSerializableUndefined: () => asPlain(undefined),
      createSerializableNull: () => asPlain(null),
      createSerializableHostObject: asPlain,
      createSerializableObject: (parts: Foreign, isKept: boolean) => reference(object(parts, isKept)),
      createSerializableArray: (parts: Foreign, isKept: boolean) => reference(array(parts, isKept)),
      createSerializableWorklet: (parts: Foreign, isKept: boolean) => reference(worklet(parts, isKept)),
      createSerializableNonWorkletFunction: (fun: Foreign) => reference(remote(fun, engine)),
      createSerializableSet(values: Foreign) {
        const parts = array(values)
        return reference({ to: where => new where.global.Set(parts.to(where)) })
      },
      createSerializableRegExp: (source: string, flags: string) =>
        reference({ to: where => new where.global.RegExp(source, flags) }),

      createSynchronizable(first: Foreign, isPlain: boolean) {
        let now = isPlain ? first : content(first)
        const self: Shared = {
          get: where => (isPlain ? now : now.to(where)),
          set: next => {
            now = isPlain ? next : content(next)
          },
          to(where) {
            const made = where.own({})
            carried.set(made, self)
            return where.global.__synchronizableUnpacker(made, isPlain)
          },
        }
        return reference(self)
      },
      synchronizableGetDirty: (made: Foreign) => shared(made).get(engine),
      synchronizableSetDirty: (made: Foreign, next: Foreign) => shared(made).set(next),

      /** A value that lives on the UI thread; the app asks for it. */
      createShareable(
        _host: Foreign,
        first: Foreign,
        isMadeNow: boolean,
        decorateHost: Foreign,
        decorateGuest: Foreign,
      ) {
        const parts = [content(first), content(decorateHost)]
        const guest = content(decorateGuest)
        const host = kept(() => ui.global.__shareableHostUnpacker(...parts.map(part => part.to(ui))))
        const self: Carried = {
          to(where) {
            if (where === ui) return host.to(ui)
            const made = where.own({ __serializableRef: true })
            carried.set(made, self)
            return where.global.__shareableGuestUnpacker(UI, made, guest.to(where))
          },
        }
        if (isMadeNow) self.to(ui)
        return reference(self)
      },

      scheduleOnUI(worklets: Foreign, given: Foreign) {
        const [calls, lists] = [content(worklets), content(given)]
        clock.schedule(() => {
          const values = lists.to(ui)
          for (const [i, call] of calls.to(ui).entries()) onUI(() => call(...values[i]))
        })
      },
      runOnUISync: (call: Foreign) => content(content(call).to(ui)()).to(engine),
      scheduleOnRN(call: Foreign, given: Foreign) {
        const meant = carried.get(call) as Remote | undefined
        if (meant?.home !== app)
          throw new Error(`[Worklets] scheduleOnRN got a function of the UI thread: ${call?.name}`)
        const values = content(given)
        clock.schedule(() => meant.fun(...(values.to(app) ?? [])))
      },
      reportFatalErrorOnJS: (message: string, stack: string) =>
        fail(Object.assign(new Error(message), { stack })),
      setDynamicFeatureFlag() {},
      getUIRuntimeHolder: () => ({}),
      getUISchedulerHolder: () => ({}),
    }
  }

  let frame: ((now: number) => void)[] = []
  function requestFrame(run: (now: number) => void) {
    frame.push(run)
    if (frame.length > 1) return
    clock.schedule(() => {
      const due = frame
      frame = []
      for (const draw of due) onUI(() => draw(clock.now()))
    }, FRAME_MS)
  }

  const uiProxy = proxyFor(ui)
  Object.assign(ui.global, {
    global: ui.global,
    __RUNTIME_KIND: UI,
    __RUNTIME_NAME: 'UI',
    _WORKLET: true,
    __DEV__: false,
    __workletsModuleProxy: uiProxy,
    performance: { now: clock.now },
    HermesInternal: { enqueueJob: (job: () => void) => void microtasks.push(job), hasPromise: () => true },
    __drainMicrotasks() {},
    __nativeRequestAnimationFrame: requestFrame,
    _scheduleTimeoutCallback: (delay: number, id: number) =>
      clock.schedule(() => onUI(() => ui.global.__runTimeoutCallback(id)), delay),
    _getAnimationTimestamp: clock.now,
    _toString: String,
    _measure: () => ({ x: 0, y: 0, width: 300, height: 200, pageX: 30, pageY: 100 }),
    eval: (code: string) => ui.run(code, 'worklet'),
  })
  const ignored =
    'log beginSection endSection maybeFlushUIUpdatesQueue updateProps notifyAboutProgress notifyAboutEnd'
  for (const name of `${ignored} setGestureState dispatchCommand`.split(' ')) ui.global[`_${name}`] = () => {}
  for (const kind of 'String Number Boolean BigInt Undefined Null Array Object Worklet HostObject'.split(' '))
    ui.global[`_createSerializable${kind}`] = uiProxy[`createSerializable${kind}`]

  const handlers = new Map<number, { handler: Carried; name: string; tag: number }>()
  let lastHandler = 0
  const reanimated: Foreign = {
    registerEventHandler(handler: Foreign, name: string, tag: number) {
      handlers.set(++lastHandler, { handler: content(handler), name, tag })
      return lastHandler
    },
    unregisterEventHandler: (id: number) => void handlers.delete(id),
    configureLayoutAnimationBatch(batch: Foreign) {
      for (const { config } of batch) {
        if (!config) continue
        const animation = content(config)
        clock.schedule(() => onUI(() => animation.to(ui)(ui.own(LAYOUT))))
      }
    },
    getStaticFeatureFlag: () => false,
  }

  return {
    proxy: proxyFor(app),
    // Much of it only draws: what isn't here does nothing.
    reanimated: new Proxy(reanimated, { get: (known, name) => known[name] ?? (() => {}) }),
    /** What the UI thread does with a native event, such as that of a gesture. */
    dispatch(name: string, tag: number, event: Foreign) {
      for (const { handler, ...its } of [...handlers.values()])
        if (its.name === name && (its.tag === -1 || its.tag === tag))
          onUI(() => handler.to(ui)(clock.now(), ui.own(event)))
    },
  }
}

export type Worklets = ReturnType<typeof createWorklets>
