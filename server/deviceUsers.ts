// The verbs by which device users are found, registered and recognised.

export {}
