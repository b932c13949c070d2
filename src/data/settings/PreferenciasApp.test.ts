/*
 * Checks how stored preferences are read, corrected and written back, with a store in memory in
 * place of the platform's. Building PreferenciasApp reads the whole store, so a second object on
 * the same store stands for a restart. The first group puts raw values in before that, and the
 * second goes through `cambiar` and looks at the screen, the store and the cloud callback.
 */
import { autorun } from 'mobx'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { AlmacenClaveValor, ValorPreferencia } from '#platform/AlmacenClaveValor'
import { Emisor } from '#platform/Emisor'
import { type Ajustes, ajustes, nombresAjustes } from './ajustes'
import { PreferenciasApp } from './PreferenciasApp'

class Almacen extends Map<string, ValorPreferencia> implements AlmacenClaveValor {
  falla = new Emisor<string | undefined>(undefined)
  leer = (clave: string) => this.get(clave)
  claves = () => [...this.keys()]
  /**
   * The map is changed during the call itself, before the promise is awaited. The constructor
   * doesn't wait for its writes, yet the next object in a test already finds them.
   */
  guardar = async (clave: string, valor: ValorPreferencia) => void this.set(clave, valor)
  quitar = async (clave: string) => void this.delete(clave)
}

let almacen: Almacen
beforeEach(() => {
  almacen = new Almacen()
})

/**
 * Adds to what the store holds and clears nothing, so a second call in one test also sees what the
 * first object wrote.
 */
const leidas = (guardados: Record<string, ValorPreferencia>) => {
  for (const [clave, valor] of Object.entries(guardados)) almacen.set(clave, valor)
  return new PreferenciasApp(almacen)
}

describe('reading the store', () => {
  // Stored value, setting, value read. Some numbers out of range go to the nearest limit, as 31 to
  // 28 for the day of the month, while others fall back, as port 70000 to 9100.
  const casos: [ValorPreferencia, keyof Ajustes, unknown][] = [
    ['dark', 'modoTema', 'dark'],
    ['Dark', 'modoTema', 'light'],
    [' Rojo ', 'pdfTema', 'rojo'],
    ['auto', 'pdfTema', ''],
    ['red', 'impresoraTipo', 'RED'],
    ['USB', 'impresoraTipo', ''],
    [3.3, 'impresoraMargenIzqMm', 3.5],
    [12, 'impresoraMargenIzqMm', 10],
    [Number.NaN, 'impresoraMargenIzqMm', 0],
    [3, 'impresoraIntensidad', 1],
    [0, 'impresoraIntensidad', 0],
    [2, 'impresoraCabezaVelocidad', 0],
    [70000, 'impresoraPuerto', 9100],
    [72, 'impresoraAnchoMm', 58],
    [31, 'corteDiaMes', 28],
    [0, 'corteDiaMes', 1],
    ['Personalizado', 'agendaTono', 'predeterminado'],
    ['', 'empresaNombre', 'Mi negocio'],
    ['{"ip": "10.0.0.7"}', 'configEtiquetas', { ip: '10.0.0.7' }],
    ['[1', 'configEtiquetas', {}],
    ['{}', 'pieLineasAzules', []],
    ['[" a ", "", 5]', 'pieLineasAzules', ['a', '5']],
    // Of another type than the setting's: as if it were missing.
    ['true', 'impresoraAbrirCajon', false],
    [7, 'empresaEmail', ''],
    ['5', 'corteDiaMes', 1],
  ]
  it.each(casos)('%j as %s gives %j', (guardado, nombre, leido) => {
    expect(leidas({ [ajustes[nombre].clave]: guardado })[nombre]).toEqual(leido)
  })

  it('lets one odd value spoil nothing else', () => {
    const p = leidas({ 'app.theme.mode': 5, 'app.caja.modo_corte': 'Diario' })
    expect([p.modoTema, p.corteModo]).toEqual(['light', 'diario'])
  })

  it('takes a week that ends before it begins for the whole week', () => {
    // 3 is less than 5, so both ends are replaced, not just the one that came too early.
    const p = leidas({ 'app.caja.semana_desde': 5, 'app.caja.semana_hasta': 3 })
    expect([p.corteSemanaDesde, p.corteSemanaHasta]).toEqual([1, 7])
  })

  it('shows the three footer lines in blue until the user saves others', () => {
    // No list is stored here, so it is made up of the three separate texts, including the one that
    // was changed.
    const p = leidas({ 'app.cotizacion.pie.validez': 'VALE 3 DIAS' })
    expect(p.pieLineasAzules).toEqual(['VALE 3 DIAS', p.pieAnticipo, p.pieEntrega])
  })

  it('brings the card colours of an older palette to today’s once, save the invoiced one', () => {
    const viejos = {
      'app.historial_ventas.color_tarjeta_unida_argb': 0xff112233,
      'app.historial_ventas.color_tarjeta_venta_facturada_argb': 0xff445566,
    }
    // No palette version is stored, which counts as 0 and is below 9: the old colour is ignored
    // and the version is written.
    const p = leidas(viejos)
    expect([p.colorUnida, p.colorVentaFacturada]).toEqual([0xffe8f5e9, 0xff445566])
    // The old colours are put back, but version 9 is now in the store, so 0xff112233 is taken as
    // the user's own choice.
    const otra = leidas(viejos)
    expect(otra.colorUnida).toBe(0xff112233)
  })

  it('keeps a colour that somebody chose, also one that another kind of document has', async () => {
    // With version 9 in place from the start, no colour is replaced on reading.
    const p = leidas({ 'app.historial.colores_migracion_v': 9 })
    await p.cambiar({ colorVentaCredito: p.colorVentaFacturada })
    expect(leidas({}).colorVentaCredito).toBe(p.colorVentaFacturada)
  })
})

describe('changing', () => {
  it('is on screen at once, and there again after a restart', async () => {
    const p = new PreferenciasApp(almacen)
    const vistos: string[] = []
    autorun(() => vistos.push(p.modoTema))
    // Not awaited yet, because the next check is about what is visible before the writes have
    // ended.
    const guardado = p.cambiar({
      modoTema: 'dark',
      configBascula: { tipo: 'red' },
      impresoraAutocorte: false,
      corteSemanaDesde: 6,
      corteSemanaHasta: 2,
    })
    // Just two entries: the fields change together in one action, before the first await in
    // `cambiar`.
    expect(vistos).toEqual(['light', 'dark'])
    await guardado
    const otra = new PreferenciasApp(almacen)
    // Compares every setting, so one that is encoded and decoded differently would show up here.
    expect(nombresAjustes.map(n => otra[n])).toEqual(nombresAjustes.map(n => p[n]))
    expect([otra.configBascula, otra.corteSemanaDesde]).toEqual([{ tipo: 'red' }, 1])
    // A name given as undefined still counts as a change, and its key is removed instead of being
    // stored.
    await p.cambiar({ impresoraAutocorte: undefined })
    expect(almacen.has('app.impresora.autocorte')).toBe(false)
  })

  it('tells the cloud at once, and nothing that came from there', async () => {
    const p = new PreferenciasApp(almacen)
    p.subir = vi.fn()
    await p.cambiar({ verUrlWeb: false })
    expect(p.subir).toHaveBeenCalledTimes(1)
    // The value is kept here as usual; only the callback is left out, so the count stays at 1.
    await p.cambiar({ verUrlWeb: true }, { subir: false })
    expect(p.subir).toHaveBeenCalledTimes(1)
  })
})
