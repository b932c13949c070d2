import { reaction } from 'mobx'
import type { Soltar } from '#platform/Sistema'
import { Formulario } from '#ui/forms/Formulario'
import { destinosDelNegocio, guardarDestinos } from '../destinosAviso'
import { type ClaseDestino, leerRenglones } from './leerRenglones'

interface DatosDestinos {
  /** One a line. */
  lista: string
}

export type FormularioDestinos = Formulario<DatosDestinos, readonly string[]>

const enRenglones = (clase: ClaseDestino) => destinosDelNegocio()[clase].join('\n')

/** One of the two lists of those who get the notices of the business. */
export const nuevoFormularioDestinos = (clase: ClaseDestino): FormularioDestinos =>
  new Formulario(
    { lista: enRenglones(clase) },
    {
      revisar: ({ lista }) => {
        const { falla } = leerRenglones(clase, lista)
        return falla ? { campo: 'lista', mensaje: falla } : undefined
      },
      guardar: async datos => {
        const { lista } = leerRenglones(clase, datos.lista)
        await guardarDestinos({ [clase]: lista })
        return lista
      },
      alFallar: 'No se pudieron guardar los destinatarios.',
    },
  )

/** What another device has set meanwhile shows, unless somebody is typing here. */
export const seguirDestinos = (formulario: FormularioDestinos, clase: ClaseDestino): Soltar =>
  reaction(
    () => enRenglones(clase),
    lista => formulario.completar('lista', lista),
    { fireImmediately: true },
  )
