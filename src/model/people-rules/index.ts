/** Rules about people, houses and invitations that the people screens and the store's actions share. */
export * from './handover'
export * from './hours-doors'
export * from './house-members'
export * from './house-people'
export * from './invitations'
export * from './invite-rights'
