/*
 * Checks how a row changes its shape between this program and the cloud: `alIr` turns one of ours
 * into one of theirs, and `alVenir` turns one of theirs into a list, since a single row there may
 * hold several of ours. Our own rows have to survive both ways. Rows written by others are only
 * read, under whichever names and forms they use. All rows are built by `fila`, and expected ids
 * are computed from the same names as the given ones.
 */
import { describe, expect, test } from 'vitest'
import { uuidDeNombre } from '#data/database/ids'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import type { CambioFila } from '../filasPendientes'
import { alIr, alVenir } from './formasNube'

/**
 * The cases call it again with the same name and compare, so one name must give one id.
 */
const uuid = uuidDeNombre
/**
 * Without an id of their own, two rows get the same one, so a whole-row comparison also shows that
 * the id was kept.
 */
const fila = (tabla: string, campos: CambioFila['campos'], id = uuid('fila')): CambioFila => ({
  tabla,
  id,
  campos,
})

describe('nuestras filas', () => {
  // Table, our fields, their fields. The new name may hang on another value: `id_titular` becomes
  // `id_acreedor` for an ACREEDOR but stays for a CLIENTE.
  test.each<[string, CambioFila['campos'], CambioFila['campos']]>([
    [
      'movimientos_deuda',
      { id_titular: uuid('a'), tipo_titular: 'ACREEDOR', fecha_movimiento: '2026-06-01', monto: 5 },
      { id_acreedor: uuid('a'), tipo_titular: 'ACREEDOR', fecha: '2026-06-01', monto: 5 },
    ],
    [
      'movimientos_deuda',
      { id_titular: uuid('c'), tipo_titular: 'CLIENTE', monto: 5 },
      { id_titular: uuid('c'), tipo_titular: 'CLIENTE', monto: 5 },
    ],
    ['movimientos_caja', { origen_equipo_id: 'caja', monto: 5 }, { id_caja: 'caja', monto: 5 }],
    [
      'flota_hoja_fallos',
      { registrado_en: '2026-06-01T10:00:00Z' },
      { registradoEn: '2026-06-01T10:00:00Z' },
    ],
    ['venta_detalle', { cantidad: 2 }, { cantidad: 2 }],
    ['devoluciones_proveedor', { motivo: 'Roto' }, { motivo: 'Roto' }],
  ])('de %s van con los nombres de la nube y vuelven con los nuestros', (tabla, nuestros, suyos) => {
    expect(alIr(fila(tabla, nuestros)).campos).toEqual(suyos)
    // Starts from the handwritten fields, not from what `alIr` gave, so an error made alike in
    // both directions can't hide.
    expect(alVenir(fila(tabla, suyos))).toEqual([fila(tabla, nuestros)])
  })

  test('lo devuelto de un artículo también se lee como una devolución entera, y vuelve siendo uno', () => {
    const nuestra = fila('devoluciones_proveedor', {
      id_devolucion: uuid('d'),
      id_producto: uuid('p'),
      nombre: 'Balata',
      sku: 'B1',
      series: '',
      cantidad: 3,
      costo_unitario: 10.5,
      fecha_devolucion: '2026-06-01T10:00:00.000Z',
    })
    const subida = alIr(nuestra)
    // The totals are derived from the one article: 3 pieces at 10.5 make 31.5.
    expect(subida.campos).toMatchObject({
      total_piezas: 3,
      total_costo: 31.5,
      fecha: '2026-06-01T10:00:00.000Z',
      lineas: [{ id_producto: uuid('p'), nombre: 'Balata', cantidad: 3, costo_unitario: 10.5 }],
    })
    // Exact equality: the added totals and `lineas` must be gone again, and the id must be the
    // row's own.
    expect(alVenir(subida)).toEqual([nuestra])
  })
})

test.each(['crm_evidencias', 'flota_hoja_fotos'])(
  'de %s otros leen dónde está la foto, y aquí basta su clave',
  async tabla => {
    instalarPlataforma(await plataformaDePrueba(undefined, 'https://nube.mx'))
    const clave = 'a'.repeat(64)
    // Only a bare key gets the cloud's address put before it; an empty value and a full address
    // elsewhere pass unchanged both ways.
    for (const [nuestra, suya] of [
      [clave, `https://nube.mx/v1/medios/imagen/${clave}`],
      ['', ''],
      ['https://otra.mx/foto.jpg', 'https://otra.mx/foto.jpg'],
    ]) {
      expect(alIr(fila(tabla, { imagen_url: nuestra })).campos).toEqual({ imagen_url: suya })
      expect(alVenir(fila(tabla, { imagen_url: suya }))).toEqual([fila(tabla, { imagen_url: nuestra })])
    }
  },
)

describe('filas de otros', () => {
  test('una devolución entera es una fila por artículo, siempre con los mismos UUID', () => {
    const lineas = [
      { id_producto: uuid('p'), nombre: 'Balata', cantidad: '2', costo_total: 30 },
      { id_producto: uuid('q'), nombre: 'Filtro', cantidad: 1, costo_unitario: 8, series: ['A', 'B'] },
    ]
    const ajena = fila('devoluciones_proveedor', { nombre_proveedor: 'Frenos', fecha: '2026-06-01', lineas })
    const filas = alVenir(ajena)
    // A missing unit cost comes from the total: 30 / 2 = 15, with the quantity given as text. The
    // list of series becomes one text.
    expect(filas.map(({ campos }) => campos)).toMatchObject([
      { id_devolucion: ajena.id, id_producto: uuid('p'), cantidad: 2, costo_unitario: 15 },
      { id_devolucion: ajena.id, id_producto: uuid('q'), cantidad: 1, costo_unitario: 8, series: 'A, B' },
    ])
    expect(filas[0]).toMatchObject({ id: ajena.id, campos: { fecha_devolucion: '2026-06-01' } })
    expect(new Set(filas.map(({ id }) => id)).size).toBe(2)
    // Reading the row again must yield the same ids, or each reading would make new rows of the
    // second article.
    expect(alVenir(ajena)).toEqual(filas)
  })

  // One direction only. A licence's date is cut to the day, while a sale's keeps its time.
  test.each<[string, CambioFila['campos'], CambioFila['campos']]>([
    [
      'movimientos_deuda',
      { id_acreedor: 'x', creado_en: '2026' },
      { id_titular: 'x', fecha_movimiento: '2026' },
    ],
    ['movimientos_deuda', { concepto: 'Renta' }, { nota: 'Renta' }],
    ['venta_detalle', { nombre_linea: 'Jabón', talla_variante: 'M' }, { nombre: 'Jabón', talla: 'M' }],
    ['movimientos_inventario', { costo: 4 }, { costo_unitario: 4 }],
    ['abonos', { importe: '12.5' }, { monto: '12.5' }],
    ['flota_hoja_fallos', { actualizado_en: '2026-06-15' }, { registrado_en: '2026-06-15' }],
    ['licencias', { fecha_compra: '2026-06-15T00:00:00.000Z' }, { fecha_compra: '2026-06-15' }],
    ['ventas', { fecha_venta: '2026-06-15T00:00:00.000Z' }, { fecha_venta: '2026-06-15T00:00:00.000Z' }],
  ])('de %s se leen con cualquiera de sus nombres', (tabla, suyos, nuestros) => {
    expect(alVenir(fila(tabla, suyos))[0]!.campos).toMatchObject(nuestros)
  })
})

test('las fotos y los materiales que vienen dentro de su hoja son filas como las demás', () => {
  // The 'x' and the material without an id yield no row, so `otras` stays empty; the materials
  // come as JSON text.
  const [hoja, foto, material, ...otras] = alVenir(
    fila('crm_servicios', {
      titulo: 'Laptop',
      evidencias: [{ id: uuidDeNombre('f'), caption: 'Golpe', accessUrl: '/v1/medios/7' }, 'x'],
      materiales: `[{"id":"${uuidDeNombre('m')}","descripcion":"Cable"},{"descripcion":"Sin id"}]`,
    }),
  )
  expect(hoja!.campos).toEqual({ titulo: 'Laptop' })
  expect(foto).toMatchObject({ tabla: 'crm_evidencias', campos: { caption: 'Golpe', id_servicio: hoja!.id } })
  expect(foto!.campos.imagen_url).toBeTruthy()
  expect(material).toMatchObject({ tabla: 'crm_materiales', campos: { descripcion: 'Cable' }, nueva: true })
  expect(otras).toEqual([])
})

test('las respuestas de una hoja ajena son las de la nuestra, sin la contraseña del equipo', () => {
  const { campos } = alVenir(
    fila('crm_servicios', {
      titulo: 'Laptop',
      ficha_computo: { idFicha: 3, tipoEquipo: 'LAPTOP', contrasenaEquipo: 'secreta', marca: '' },
      ficha_camaras: '{"alimentacionPoE":"S"}',
      ficha_cotizacion: { idFicha: 4, condicionesComerciales: 'Anticipo' },
    }),
  )[0]!
  // The 'S' for the quotation is expected though no answer in `ficha_cotizacion` says so.
  expect(campos).toMatchObject({
    titulo: 'Laptop',
    computo_tipo_equipo: 'LAPTOP',
    camaras_alimentacion_poe: 'S',
    cotizacion_incluye_cotizacion: 'S',
  })
  // Searches all the fields as text, so the password would be found under any column name.
  expect(JSON.stringify(campos)).not.toContain('secreta')
})
