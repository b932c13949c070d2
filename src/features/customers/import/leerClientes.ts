/*
 * Turns the rows of a customer spreadsheet into changes that can be saved. COLUMNAS feeds both the
 * template that is handed out and the reader, so headings and help can't drift apart.
 * leerConPlantilla calls leerFila with a way to get each cell; the row is tidied, checked,
 * compared with the other rows of the same file and stripped of what it left empty. A row that
 * won't do throws FilaInvalida with the message meant for the user.
 */
import { esCodigoPostal } from '#business/customer/datosFiscales'
import { esRfcGenerico } from '#business/customer/publicoGeneral'
import { telefonoParaGuardar } from '#business/customer/telefono'
import { esRfc, leerRfc } from '#ui/fields/leerRfc'
import { leerTelefono } from '#ui/fields/leerTelefono'
import {
  type ColumnasElegidas,
  cifraImportada,
  codigoDeCelda,
  FilaInvalida,
  hojasPlantilla,
  type LecturaImportacion,
  leerConPlantilla,
  sinRepetir,
  textoCeldaImportada,
} from '#ui/files/importacion'
import type { FilasTabla } from '#ui/files/tabla'
import type { CambiosCliente } from '../ServicioClientes'

/** Each column, the other names that people give it, what to write into it, and an example. */
const COLUMNAS = {
  nombre: {
    etiqueta: 'Nombre',
    otros: ['razon_social', 'nombre_cliente', 'cliente', 'nombre_completo'],
    ayuda: 'Obligatorio. Nombre del cliente (máx. 254).',
    ejemplo: 'TEST_Cliente Mostrador',
  },
  alias: {
    etiqueta: 'Alias',
    otros: ['como_lo_conocemos', 'apodo'],
    ayuda: 'Opcional. Cómo lo conocen en el negocio.',
    ejemplo: 'TEST_Mostrador',
  },
  telefono: {
    etiqueta: 'Teléfono',
    otros: ['tel', 'telefono_cliente', 'celular', 'whatsapp'],
    ayuda: 'Opcional. 10 dígitos. Sirve para reconocer clientes que ya existen.',
    ejemplo: '2221234567',
  },
  email: {
    etiqueta: 'Correo',
    otros: ['correo', 'correo_electronico', 'e_mail'],
    ayuda: 'Opcional. Correo para avisos y facturas.',
    ejemplo: 'cliente@ejemplo.mx',
  },
  direccion: {
    etiqueta: 'Dirección',
    otros: ['domicilio', 'direccion_cliente'],
    ayuda: 'Opcional. Domicilio.',
    ejemplo: 'Calle Falsa 123, Puebla',
  },
  rfc: {
    etiqueta: 'RFC',
    otros: ['rfc_cliente'],
    ayuda: 'Opcional. RFC del receptor. También sirve para reconocer existentes.',
    ejemplo: 'XAXX010101000',
  },
  nombre_facturacion: {
    etiqueta: 'Nombre fiscal',
    otros: ['razon_social_factura', 'nombre_fiscal', 'receptor_cfdi'],
    ayuda: 'Opcional. Razón social / nombre CFDI.',
    ejemplo: 'PUBLICO EN GENERAL',
  },
  regimen_fiscal: {
    etiqueta: 'Régimen fiscal',
    otros: ['regimen', 'regimen_sat'],
    ayuda: 'Opcional. Clave SAT de 3 dígitos (ej. 601, 616).',
    ejemplo: '616',
  },
  codigo_postal_fiscal: {
    etiqueta: 'Código postal fiscal',
    otros: ['cp', 'cp_fiscal', 'codigo_postal'],
    ayuda: 'Opcional. CP fiscal de 5 dígitos.',
    ejemplo: '72400',
  },
  uso_cfdi: {
    etiqueta: 'Uso CFDI',
    otros: ['uso', 'uso_de_cfdi'],
    ayuda: 'Opcional. Uso CFDI (ej. G03, S01).',
    ejemplo: 'S01',
  },
  credito: {
    etiqueta: 'Límite de crédito',
    otros: ['limite_credito', 'credito_cliente', 'limite'],
    nadaEsDato: true,
    ayuda: 'Opcional. Límite de crédito. Número ≥ 0.',
    ejemplo: 0,
  },
} as const

type Columna = keyof typeof COLUMNAS

export const HOJAS_PLANTILLA = hojasPlantilla({
  hoja: 'Clientes',
  uno: 'cliente',
  columnas: COLUMNAS,
  notas: [
    'Cómo se reconoce un cliente que ya existe',
    'Por teléfono o, si no hay, por RFC. Los existentes se actualizan; los demás se crean.',
    'Lo que dejes vacío se queda como estaba.',
    'No uses fórmulas en las celdas que empiezan con = + - o @: pega solo el valor.',
  ],
})

/** What a row says of a customer. What it leaves empty it says nothing about. */
export type FilaImportacionCliente = CambiosCliente & { readonly nombreCliente: string }

const CORREO = /^[^@\s]+@[^@\s]+\.[^@\s]+$/

/**
 * An empty value passes whatever `vale` says, since these columns are optional: CORREO.test('') is
 * false, yet a row without an address is accepted.
 */
function exigir(valor: string, vale: boolean, mensaje: string): string {
  if (valor && !vale) throw new FilaInvalida(mensaje)
  return valor
}

/** "+52 222 123 4567" is no formula. */
function leerTelefonoCelda(celda: string): string {
  // Must come before the parsing, or a customer without a telephone would be refused for not
  // having 10 digits.
  if (!celda) return ''
  // The country is Mexico unless the cell itself names another that leerTelefono recognises.
  const { local, pais = 'mexico' } = leerTelefono(celda)
  const telefono = telefonoParaGuardar(pais, local)
  if (!telefono) throw new FilaInvalida('El teléfono debe tener 10 dígitos')
  return telefono
}

/**
 * The check for repeats is made anew on each call and shared by all rows of that call, so it
 * compares rows within one file. What is already saved isn't consulted here.
 */
export function leerFilasClientes(
  tabla: FilasTabla,
  elegidas?: ColumnasElegidas,
): Promise<LecturaImportacion<FilaImportacionCliente>> {
  /** Telephones and RFCs tell who is who. */
  const unico = sinRepetir()
  return leerConPlantilla(tabla, {
    columnas: COLUMNAS,
    requerida: 'nombre',
    suplente: 'alias',
    faltaRequerida:
      'Ninguna columna se llama nombre, cliente o razón social. Elige cuál es en «Columnas del archivo».',
    elegidas,
    leerFila(celda, fila): FilaImportacionCliente {
      const texto = (columna: Columna, maximo: number) => textoCeldaImportada(celda(columna), maximo)
      // The length limit is applied to the text as it stands in the cell, before it goes to
      // capitals: "peña" is stored as "PEÑA".
      const enMayusculas = (columna: Columna, maximo: number) =>
        texto(columna, maximo).toLocaleUpperCase('es-MX')
      // Some are known by an alias alone, here as in the form.
      const nombreCliente = enMayusculas('nombre', 254) || enMayusculas('alias', 80)
      // Reached only when both name and alias are empty. With an alias alone, the same text ends
      // up as name and as alias.
      if (!nombreCliente) throw new FilaInvalida('Falta el nombre')
      const telefono = leerTelefonoCelda(codigoDeCelda(celda('telefono')))
      const correo = texto('email', 120).toLowerCase()
      const rfc = leerRfc(codigoDeCelda(texto('rfc', 20)))
      const regimen = texto('regimen_fiscal', 3)
      // Kept as a number, 03100 has lost its zero.
      const postal = codigoDeCelda(texto('codigo_postal_fiscal', 5)).replace(/^\d{4}$/, '0$&')
      // Capitals come first: "g03" becomes "G03" and passes the pattern below, which knows no
      // small letters.
      const uso = enMayusculas('uso_cfdi', 3)
      // The checks run in the order of these properties and the first to fail ends the row, so a
      // row with a bad address and a bad RFC reports only the address.
      const datos: CambiosCliente = {
        nombreCliente,
        aliasCliente: enMayusculas('alias', 80),
        telefonoCliente: telefono,
        emailCliente: exigir(correo, CORREO.test(correo), 'El correo no es válido'),
        direccionCliente: enMayusculas('direccion', 200),
        rfcCliente: exigir(rfc, esRfc(rfc), 'El RFC no es válido'),
        nombreFacturacion: enMayusculas('nombre_facturacion', 254),
        regimenFiscalCliente: exigir(
          regimen,
          /^\d{3}$/.test(regimen),
          'Régimen fiscal: 3 dígitos (ej. 601, 616)',
        ),
        codigoPostalFiscal: exigir(postal, esCodigoPostal(postal), 'Código postal fiscal: 5 dígitos'),
        usoCfdiCliente: exigir(uso, /^[A-Z0-9]{3}$/.test(uso), 'Uso CFDI: 3 caracteres (ej. G03, S01)'),
        creditoCliente: cifraImportada(celda('credito'), COLUMNAS.credito.etiqueta),
      }
      // Comes after the checks above, so a row they refuse doesn't take up its telephone and make
      // a later, correct row look repeated.
      unico(telefono, fila, 'Teléfono repetido en el archivo')
      // A generic RFC is shared by many customers and says nothing of who they are, so it may
      // stand in several rows.
      if (!esRfcGenerico(rfc)) unico(rfc, fila, 'RFC repetido en el archivo')
      // The last row of what the list of customers exports.
      if (nombreCliente === 'TOTAL' && !telefono && !rfc)
        throw new FilaInvalida('Es el total de la lista, no un cliente')
      // Only empty texts and undefined are dropped. A 0 stays, so a credit limit of zero is
      // written, while an empty cell leaves the saved limit alone.
      const dichos = Object.entries(datos).filter(([, valor]) => valor !== '' && valor !== undefined)
      // The name is given apart because the type requires it, and Object.fromEntries can't promise
      // the compiler that it is there.
      return { nombreCliente, ...Object.fromEntries(dichos) }
    },
  })
}
