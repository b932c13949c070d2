/** What was asked for can't be, and why, in words for who asked: they are shown as they are. */
export class ErrorExplicado extends Error {}
