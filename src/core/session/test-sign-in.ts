/** For tests: signs a phone number in as a person does, with the code that the server has sent. */
export async function signInApp(server: { codeFor(phone: string): string }, phone: string) {
  // Imported only now: the test may have started the app anew.
  const { authAPI } = await import('../api/auth')
  const { useAuthStore } = await import('./auth-store')
  await authAPI.requestOtp({ phone })
  const { data } = await authAPI.verifyOtp({ phone, code: server.codeFor(phone) })
  useAuthStore.getState().login(data.user, data.token, data.refresh)
}
