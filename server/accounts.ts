// The verbs by which people sign in.

export {}
