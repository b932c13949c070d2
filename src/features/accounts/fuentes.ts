import { FUENTES } from '#business/drawer/DineroMovido'

/** Where money came from or went to, as the accounts' lines have it. */
export const FUENTES_CUENTA = FUENTES

/** A debt may also be paid out of a savings pot. */
export const DE_AHORRO = 'AHORRO'

export const nombreFuente = (fuente: string): string =>
  fuente === DE_AHORRO ? 'Ahorro' : (FUENTES.find(({ valor }) => valor === fuente)?.etiqueta ?? fuente)
