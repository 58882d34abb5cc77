import type { Server } from './index.ts'

/** For tests: one JSON request and its answer. */
export async function ask(server: Server, method: string, path: string, body?: object, token?: string) {
  const answer = await server.fetch(
    new Request(`http://server/w/home/api/v2${path}`, {
      method,
      headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
      body: body && JSON.stringify(body),
    }),
  )
  const text = await answer.text()
  const isJson = answer.headers.get('Content-Type')?.startsWith('application/json')
  return { status: answer.status, headers: answer.headers, body: isJson ? JSON.parse(text) : text }
}

export async function signIn(server: Server, phone: string) {
  await ask(server, 'POST', '/auth/otp/request/', { phone })
  return (await ask(server, 'POST', '/auth/otp/verify/', { phone, code: server.codeFor(phone) })).body
}

/** For tests: somebody who is signed in and asks the server for this and that. */
export async function personAt(server: Server, phone: string) {
  const { token, user } = await signIn(server, phone)
  const send = (method: string, path: string, body?: object) => ask(server, method, path, body, token)
  return { id: user.id as number, send, get: async (path: string) => (await send('GET', path)).body }
}
