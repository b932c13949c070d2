/*
 * Asks for a period together with the branches it should cover, and answers with both plus a
 * summary text. The branches are either all of them or a set of ids picked one by one, and the two
 * ways exclude each other. Nothing leaves the dialog until the main button has checked the choice.
 */
import Divider from '@mui/material/Divider'
import { useState } from 'react'
import { Casilla } from '../../fields/Casilla'
import { ElectorPeriodo } from '../../fields/ElectorPeriodo'
import { avisoValidacion } from '../avisos'
import { MarcoDialogo } from '../MarcoDialogo'
import { nombreSucursal, periodoUsual, resumenSucursales, sucursalesOfrecidas } from '../periodos'
import type { Cerrar, Periodo, PeriodoSucursales, SucursalPeriodo } from '../preguntas'

interface PropsPeriodoSucursales {
  titulo: string
  sucursales: readonly SucursalPeriodo[]
  inicial?: Periodo
  cerrar: Cerrar<PeriodoSucursales>
}

export function DialogoPeriodoSucursales({ titulo, sucursales, inicial, cerrar }: PropsPeriodoSucursales) {
  const [periodo, setPeriodo] = useState(() => inicial ?? periodoUsual(new Date()))
  const [todas, setTodas] = useState(true)
  // The id undefined is a real member here: it stands for "Sin sucursal".
  const [elegidas, setElegidas] = useState<ReadonlySet<number | undefined>>(new Set())
  const ofrecidas = sucursalesOfrecidas(sucursales)

  // Marking all empties the set, so an answer with todas true carries no ids.
  const marcarTodas = (valor: boolean) => {
    setTodas(valor)
    if (valor) setElegidas(new Set())
  }
  // Builds the shared props of one box. While all are marked, the single boxes are locked and
  // shown empty.
  const casilla = (id: number | undefined) => ({
    valor: !todas && elegidas.has(id),
    deshabilitado: todas,
    alCambiar: (puesta: boolean) => {
      // React compares by reference: changing the old set in place would not redraw the boxes.
      const nuevas = new Set(elegidas)
      if (puesta) nuevas.add(id)
      else nuevas.delete(id)
      setElegidas(nuevas)
    },
  })
  const aceptar = () => {
    // Without all and without any id there is nothing to report on, so the dialog stays open and
    // warns.
    if (!todas && elegidas.size === 0) return avisoValidacion('Elige al menos una sucursal o marca Todas')
    cerrar({
      ...periodo,
      todas,
      sucursales: elegidas,
      resumen: resumenSucursales(todas, elegidas, sucursales),
    })
  }

  return (
    <MarcoDialogo
      titulo={titulo}
      ancho={460}
      cerrar={cerrar}
      principal={{ etiqueta: 'Generar PDF', alPresionar: aceptar }}
    >
      <ElectorPeriodo periodo={periodo} alCambiar={setPeriodo} />
      <Divider sx={{ margin: '16px 0 8px' }} />
      <Casilla etiqueta="Todas las sucursales / lugares" valor={todas} alCambiar={marcarTodas} />
      <Casilla etiqueta="Sin sucursal" {...casilla(undefined)} />
      {ofrecidas.map(sucursal => (
        <Casilla
          key={sucursal.id}
          etiqueta={nombreSucursal(sucursal)}
          detalle={sucursal.direccion?.trim()}
          {...casilla(sucursal.id)}
        />
      ))}
      {ofrecidas.length === 0 && <p>Este cliente no tiene sucursales</p>}
    </MarcoDialogo>
  )
}
