/** SAT keys of what is sold without being in the catalogue, by what it is called. */
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { obtenerListaConceptos } from './ListaConceptos'

/** What was only typed is an "Actividad" until somebody says otherwise: it may be work as well as goods. */
export const UNIDAD_CONCEPTO = 'ACT'

const NINGUNA = { claveProdServ: '', claveUnidad: UNIDAD_CONCEPTO, objetoImp: '02' }

/** They hold for all that is called so, from the next invoice on. */
export async function editarClavesConcepto(concepto: string): Promise<void> {
  const conceptos = obtenerListaConceptos()
  await conceptos.carga
  const { pedirClavesSat } = await import('./pedirClavesSat')
  const hecho = await pedirClavesSat({
    titulo: concepto,
    claves: conceptos.conTexto(concepto) ?? NINGUNA,
    guardar: claves => conceptos.aprender(concepto, claves),
    conGuardados: true,
  })
  if (hecho) avisarHecho(`«${concepto}» se factura con estas claves`, 'Claves SAT')
}

export async function quitarClavesConcepto(concepto: string): Promise<void> {
  const conceptos = obtenerListaConceptos()
  const guardado = conceptos.conTexto(concepto)
  const acepta =
    guardado &&
    (await confirmar(
      'Quitar claves SAT',
      `¿Quitar las claves SAT de «${concepto}»? Se pedirán al facturar.`,
      {
        confirmar: 'Quitar',
      },
    ))
  if (acepta) await conceptos.borrar([guardado])
}
