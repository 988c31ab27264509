// The verbs of this area and its part of the world.

export const seedShell = () => ({})
