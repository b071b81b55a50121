const systems = ['android', 'ios', 'electron_win', 'electron_linux', 'electron_mac']
const artifacts = Object.fromEntries(systems.map((system) => [system, '/server/outside/installers/']))

/** The URLs of the installers, by edition. */
export const installers = { qor: { artifacts }, vorla: { artifacts } }
