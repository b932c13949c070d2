import { plataforma } from './Plataforma'

/** Phones and tablets go along with people; a till on the counter doesn't. */
export const equipoSeMueve = (): boolean => ['MOVIL', 'TABLET'].includes(plataforma().equipo ?? '')
