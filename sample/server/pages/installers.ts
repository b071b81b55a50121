const systems = ['android', 'ios', 'electron_win', 'electron_linux', 'electron_mac']
const artifacts = Object.fromEntries(systems.map((system) => [system, '/server/outside/installers/']))

/** Where the installers of both editions lie. */
export const installers = { qor: { artifacts }, vorla: { artifacts } }
