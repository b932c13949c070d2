import { esNombrePublicoGeneral } from '#business/customer/publicoGeneral'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { lineasParaUnir } from '#business/document/lineaVendida'
import { lineaVehiculo } from '#business/document/textosDocumento'
import { IVA_GENERAL, ivaGuardado } from '#business/document/totales'
import { mismoVehiculoVenta, SIN_VEHICULO, tieneDatosVehiculo } from '#business/document/VehiculoVenta'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import type { NuevoDocumento } from '#features/sales/ServicioVentas'
import { unirAcuerdos } from './acuerdos'
import { datosDocumento } from './datosDocumento'
import type { InstantaneaVenta } from './InstantaneaVenta'
import { PestanaVenta } from './PestanaVenta'
import { instantaneaDe } from './pestanaDe'

const distintos = (textos: readonly string[]): string[] => [
  ...new Set(textos.map(texto => texto.trim()).filter(Boolean)),
]

/** One car stays chosen; several are named in the notes, so that none is lost. */
function unirVehiculos(ventas: readonly InstantaneaVenta[]) {
  const [vehiculo = SIN_VEHICULO, ...otros] = ventas.flatMap(una =>
    tieneDatosVehiculo(una.vehiculo) ? una.vehiculo : [],
  )
  if (otros.every(otro => mismoVehiculoVenta(otro, vehiculo))) return { vehiculo, nombrados: [] }
  return {
    vehiculo: SIN_VEHICULO,
    nombrados: [vehiculo, ...otros].map(uno => `Vehículo: ${lineaVehiculo(uno)}`),
  }
}

/** With what the till keeps beside the lines. Nothing is left out by oversight: each part has to say here what becomes of it. */
function unirInstantaneas(documentos: readonly DetalleVenta[]): InstantaneaVenta {
  const ventas = documentos.map(instantaneaDe)
  // Who isn't in the list of customers may have told his name only once.
  const conNombre = ({ nombreCliente }: InstantaneaVenta) =>
    nombreCliente.trim() !== '' && !esNombrePublicoGeneral(nombreCliente)
  const primera = ventas.find(conNombre) ?? ventas[0]!
  const conIva = documentos.some(({ ivaPorcentaje }) => ivaPorcentaje > 0)
  // Where none has any VAT the lines keep the rate that they would have: leaving it out is asked for when it is sold.
  const lineas = documentos.flatMap(documento => (conIva ? lineasParaUnir(documento) : documento.items))
  const suma = (cifra: (documento: DetalleVenta) => number) =>
    redondear2(documentos.reduce((total, documento) => total + cifra(documento), 0))
  const descuento = suma(({ descuentoMonto }) => descuentoMonto)
  const iva = ivaGuardado(lineas, {
    ivaMonto: suma(({ ivaMonto }) => ivaMonto),
    ivaPorcentaje: conIva ? IVA_GENERAL : 0,
    descuentoMonto: descuento,
    total: suma(({ total }) => total),
  })
  const { vehiculo, nombrados } = unirVehiculos(ventas)
  return {
    uuid: nuevoUuid(),
    tipo: 'COTIZACION',
    nombreCliente: primera.nombreCliente,
    idCliente: primera.idCliente,
    telefonoCliente: primera.telefonoCliente,
    paisTelefonoCliente: primera.paisTelefonoCliente,
    descripcionDocumento: distintos(ventas.map(una => una.descripcionDocumento)).join(' · '),
    descuentoOpcional: String(descuento),
    // Where one of them was for cash, nobody has promised credit for all.
    formaPago: ventas.every(({ formaPago }) => formaPago === 'CREDITO') ? 'CREDITO' : 'CONTADO',
    aplicaIva: iva.aplicaIva,
    tasaIva: iva.tasaIva,
    ivaFijo: iva.ivaFijo,
    lineas,
    pieFactura: distintos(ventas.map(una => una.pieFactura)).join(' '),
    pieAdvertencia: distintos(ventas.map(una => una.pieAdvertencia)).join(' '),
    lineasAzules: distintos(ventas.flatMap(una => una.lineasAzules)),
    incluirPieCotizacion: ventas.some(una => una.incluirPieCotizacion),
    pieNotas: distintos([...ventas.map(una => una.pieNotas), ...nombrados]).join('\n'),
    datosBancarios: ventas.find(una => una.datosBancarios)?.datosBancarios,
    vehiculo,
    ...unirAcuerdos(ventas.map((venta, i) => ({ venta, total: documentos[i]!.total }))),
    deCotizacion: '',
    // One that ends a record stays by itself, see `fallaAlUnir`.
    encargo: undefined,
    edicion: '',
  }
}

/** Several open quotes as one new document. */
export const unirCotizaciones = (documentos: readonly DetalleVenta[]): NuevoDocumento =>
  datosDocumento(new PestanaVenta(unirInstantaneas(documentos)))
