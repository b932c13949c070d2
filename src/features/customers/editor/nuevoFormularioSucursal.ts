/*
 * Builds the form that adds or edits a place of a customer. Both the check and the save work out
 * the final name first and look for another place of that customer under it. The check refuses a
 * namesake that can't be the same place, so the save may take whichever is left as the one that
 * was meant, and completes it instead of adding a second.
 */
import type { Cliente } from '#business/customer/Cliente'
import { Formulario } from '#ui/forms/Formulario'
import { direccionDelMapa, type Lugar } from '#ui/maps/lugar'
import { sinAcentos } from '#ui/text/sinAcentos'
import { obtenerListaSucursalesCliente, type SucursalCliente } from '../ListaSucursalesCliente'
import { nombreDeSitio } from './nombreDeSitio'

interface DatosSucursal {
  nombreSucursal: string
  direccionTexto: string
  lugar: Lugar | undefined
}

/**
 * Compared with undefined, as 0 is a valid coordinate. The label stays empty, so a stored mark
 * brings no address text with it.
 */
const lugarDe = ({ latitud, longitud }: Partial<SucursalCliente> = {}): Lugar | undefined =>
  latitud === undefined || longitud === undefined ? undefined : { latitud, longitud, etiqueta: '' }

const igual = (uno: string, otro: string) => sinAcentos(uno.trim()) === sinAcentos(otro.trim())

/**
 * A place of a customer, a new one or this one. Who adds one that is there already means that one: its work stands together, and it
 * gets what it lacked.
 */
export function nuevoFormularioSucursal(cliente: Pick<Cliente, 'idUuid'>, sucursal?: SucursalCliente) {
  const sucursales = obtenerListaSucursalesCliente()
  /** "Sitio", "Sitio 2" … */
  const sinDireccion = () => {
    // Without itself, or an edited "Sitio" would find its own name taken and become "Sitio 2".
    const otras = sucursales.deCliente(cliente).filter(({ idUuid }) => idUuid !== sucursal?.idUuid)
    const sitio = nombreDeSitio()
    let nombre = sitio
    // Takes the first number that is free: with "Sitio" and "Sitio 2" there, n = 3 gives "Sitio
    // 3".
    for (let n = 2; otras.some(({ nombreSucursal }) => igual(nombreSucursal, nombre)); n++)
      nombre = `${sitio} ${n}`
    return nombre
  }
  // What was typed as a name wins, then the typed address, then that of the map; a number is
  // needed just where all three are empty.
  const nombreDe = ({ nombreSucursal, direccionTexto, lugar }: DatosSucursal) => {
    const direccion = direccionTexto || direccionDelMapa(lugar)
    return nombreSucursal || (direccion ? nombreDeSitio(direccion) : sinDireccion())
  }
  const tocaya = (datos: DatosSucursal) => {
    const nombre = nombreDe(datos)
    // One that keeps its name may have had a namesake before.
    return sucursal && igual(sucursal.nombreSucursal, nombre)
      ? undefined
      : sucursales.deCliente(cliente).find(({ nombreSucursal }) => igual(nombreSucursal, nombre))
  }
  // Can the namesake be the place that is being added? An address missing on either side
  // contradicts nothing, but two marks do, even equal ones: the save would put the new mark over
  // the stored one.
  const esEsa = (otra: SucursalCliente, { direccionTexto, lugar }: DatosSucursal) =>
    !sucursal &&
    (!direccionTexto || !otra.direccionTexto || igual(direccionTexto, otra.direccionTexto)) &&
    (!lugar || !lugarDe(otra))
  const inicial: DatosSucursal = {
    nombreSucursal: sucursal?.nombreSucursal ?? '',
    direccionTexto: sucursal?.direccionTexto ?? '',
    lugar: lugarDe(sucursal),
  }
  return new Formulario(inicial, {
    campos: {
      nombreSucursal: { etiqueta: 'Nombre', pista: 'Bodega norte', autoFocus: true, maximo: 120 },
      direccionTexto: { etiqueta: 'Dirección', lineas: 2, deCorrido: true, maximo: 300 },
    },
    revisar: datos => {
      if (!datos.nombreSucursal && !datos.direccionTexto && !datos.lugar)
        return { campo: 'nombreSucursal', mensaje: 'Escribe cómo se llama el lugar, o márcalo en el mapa' }
      // Looked up by the resulting name, so a name that comes from the address can clash too.
      const otra = tocaya(datos)
      return otra && !esEsa(otra, datos)
        ? { campo: 'nombreSucursal', mensaje: `Ya tiene un lugar que se llama ${otra.nombreSucursal}` }
        : undefined
    },
    guardar: datos => {
      const otra = tocaya(datos)
      const { direccionTexto } = datos
      // Both coordinates come from one source, never one from each. With no mark and no namesake
      // both are undefined, and that overwrites those of an edited place below.
      const { latitud, longitud } = datos.lugar ?? otra ?? {}
      if (otra)
        return sucursales.guardar(
          { ...otra, direccionTexto: otra.direccionTexto || direccionTexto, latitud, longitud },
          otra,
        )
      // The name is stored as worked out, so a place saved without one still has something to be
      // found by.
      const escritos = { nombreSucursal: nombreDe(datos), direccionTexto, latitud, longitud }
      return sucursal
        ? sucursales.guardar({ ...sucursal, ...escritos }, sucursal)
        : sucursales.crear(cliente, escritos)
    },
  })
}
