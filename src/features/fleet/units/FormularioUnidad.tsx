/*
 * Builds the form that adds or changes a vehicle and shows it in a modal. The fields hold text,
 * which is turned back into numbers on saving and laid over the earlier record. Photos are kept
 * apart from the fields, under the vehicle's UUID, so a new vehicle gets its UUID before it is
 * saved. Form, photos and saved record must all use that same UUID. Closing without saving a new
 * vehicle clears its photos first, then tells the opener.
 */
import { useState } from 'react'
import { nuevoUuid } from '#data/database/ids'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { tienePermiso } from '#nav/access/permisos'
import { abrirEmergente } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { Desplegable } from '#ui/fields/Desplegable'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { SeccionEvidencias } from '#ui/files/SeccionEvidencias'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { Seccion } from '#ui/pages/Seccion'
import { leerDinero } from '#ui/text/formato'
import { obtenerListaUnidades, type Unidad } from '../ListaUnidades'
import { papelesDe } from '../papeles'
import { NOMBRES_CARROCERIA, NOMBRES_CONDICION } from './textosUnidad'

/**
 * A 0 stands for not known and shows as an empty field: 0 gives `''`, 2015 gives `'2015'`.
 */
const cifra = (numero: number) => (numero ? String(numero) : '')

/** `id`: of a new one, whose photos may be there before it is. */
export function nuevoFormularioUnidad(id: string, unidad?: Unidad) {
  const unidades = obtenerListaUnidades()
  // For a new vehicle this record only supplies the first values of the fields; the one that gets
  // saved is made in `guardar`, with the right UUID.
  const visto = unidad ?? unidades.nuevo()
  const { nombre, marca, modelo, placas, niv, numeroMotor, color, notas, carroceria, condicion } = visto
  return new Formulario(
    {
      nombre,
      marca,
      modelo,
      placas,
      niv,
      numeroMotor,
      color,
      notas,
      carroceria,
      condicion,
      anio: cifra(visto.anio),
      odometroKm: cifra(visto.odometroKm),
      consumo: cifra(visto.consumo),
    },
    {
      campos: {
        nombre: {
          etiqueta: 'Nombre',
          pista: 'Camioneta blanca',
          obligatorio: 'Escribe cómo le dicen a la unidad',
          autoFocus: !unidad,
        },
        placas: { etiqueta: 'Placas', mayusculas: 'todas' },
        marca: { etiqueta: 'Marca' },
        modelo: { etiqueta: 'Modelo' },
        anio: { etiqueta: 'Año', tipo: 'cifras', maximo: 4 },
        color: { etiqueta: 'Color' },
        odometroKm: { etiqueta: 'Odómetro (km)', tipo: 'decimal', invalido: 'Escribe los kilómetros' },
        consumo: { etiqueta: 'Consumo (L/100 km)', tipo: 'decimal', invalido: 'Escribe los litros' },
        niv: { etiqueta: 'NIV', pista: 'Número de identificación vehicular', mayusculas: 'todas' },
        numeroMotor: { etiqueta: 'Número de motor', mayusculas: 'todas' },
        notas: { etiqueta: 'Notas / condiciones adicionales', lineas: 3 },
      },
      // The three numbers are taken out because the form holds them as text; what remains in
      // `datos` can go into the record unchanged.
      guardar: ({ anio, odometroKm, consumo, ...datos }) => {
        // Opening the form checks nothing, so this is where the permission is enforced. The error
        // carries a text meant for the user.
        if (!tienePermiso('pag.flota.unidades'))
          throw new ErrorExplicado('Las unidades las registra quien administra la flota.')
        // A new record must take the `id` given, since its photos are already filed under it. With
        // another UUID they would belong to no vehicle.
        const antes = unidad ?? unidades.nuevo({ idUuid: id })
        // The order of the spreads matters: `antes` brings what the form has no field for, the
        // UUID among it, and the typed values go over it. An emptied year becomes 0, unlike the
        // other two numbers. `??` lets a typed 0 stand for the odometer, while `||` keeps the
        // earlier consumption even then.
        return unidades.guardar(
          {
            ...antes,
            ...datos,
            anio: Number(anio) || 0,
            // Every vehicle has some: an emptied field says nothing new of it.
            odometroKm: leerDinero(odometroKm) ?? antes.odometroKm,
            consumo: leerDinero(consumo) || antes.consumo,
          },
          unidad,
        )
      },
      // Photos are no fields, so a new vehicle with a photo and nothing typed has to be noticed
      // here. Those of an existing vehicle do not count, as they stay with it whether or not the
      // form is saved.
      conMas: () => !unidad && papelesDe('flota_unidad', id).todos.length > 0,
      alFallar: 'No se pudo guardar la unidad',
    },
  )
}

interface PropsFormulario {
  unidad?: Unidad
  /**
   * Gets the saved vehicle, or nothing when the form was left without saving.
   */
  cerrar: (unidad?: Unidad) => void
}

function FormularioUnidad({ unidad, cerrar }: PropsFormulario) {
  // Held in state so that the UUID stays the same through every render; a fresh one each time
  // would part the photos from the form.
  const [id] = useState(() => unidad?.idUuid ?? nuevoUuid())
  const f = useControlador('FormularioUnidad', () => nuevoFormularioUnidad(id, unidad))
  const fotos = useControlador('FotosUnidad', () => papelesDe('flota_unidad', id))
  return (
    <PaginaFormulario
      de={f}
      titulo={unidad ? 'Editar unidad' : 'Nueva unidad'}
      icono="directions_car_outlined"
      alGuardar={() => avisarHecho('Unidad guardada')}
      cerrar={async guardada => {
        // Waits for the photos of a vehicle that never came to be, before the modal goes. An
        // existing vehicle keeps its photos when an edit is dropped.
        if (!guardada && !unidad) await fotos.vaciar()
        cerrar(guardada)
      }}
      rutaAlterna="/flota"
      columna1={
        <>
          <Seccion titulo="Datos de la unidad" icono="directions_car_outlined">
            <Campos de={f} nombres={['nombre', 'placas', 'marca', 'modelo', 'anio', 'color']} />
          </Seccion>
          <SeccionEvidencias de={fotos} />
        </>
      }
      columna2={
        <Seccion titulo="Uso y estado" icono="speed_outlined">
          <Campos de={f} nombres={['odometroKm', 'consumo']} />
          <MarcoDeCampo de={f} campo="carroceria">
            {campo => (
              <Desplegable {...campo} etiqueta="Tipo de vehículo" opciones={opcionesDe(NOMBRES_CARROCERIA)} />
            )}
          </MarcoDeCampo>
          <MarcoDeCampo de={f} campo="condicion">
            {campo => (
              <Desplegable {...campo} etiqueta="Condición" opciones={opcionesDe(NOMBRES_CONDICION)} />
            )}
          </MarcoDeCampo>
          <Campos de={f} nombres={['niv', 'numeroMotor', 'notas']} />
        </Seccion>
      }
    />
  )
}

/** Adds a vehicle, or changes one. */
export const abrirFormularioUnidad = (unidad?: Unidad) =>
  abrirEmergente<Unidad>(cerrar => <FormularioUnidad unidad={unidad} cerrar={cerrar} />, {
    tipo: 'modal',
    nombre: 'formulario-unidad',
  })
