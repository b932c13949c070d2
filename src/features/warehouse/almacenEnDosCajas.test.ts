/*
 * Drives two tills of one simulated shop through a seeded random run of receipts, sales, returns,
 * transfers, counts, product joins and network outages. Each task works through the program's own
 * controllers and services and then writes the same movement into a notebook of plain maps. Some
 * tasks hand back a function that undoes them, which a later `cancelar` step may draw. Every 15
 * steps and once at the end both tills go online and sync, and what they tell of their goods must
 * equal the notebook, first from memory and then from lists read anew.
 */
import { expect, test, vi } from 'vitest'
import { Azar } from '#bench/Azar'
import { redondear3 } from '#data/database/valores'
import { nuevaTienda } from '#features/sync-status/simulation/equipos'

// Each device brings the whole program along.
vi.setConfig({ testTimeout: 120_000 })

/** `PASOS=400 SEMILLAS=7,8 npx vitest run almacenEnDosCajas` makes them others, with more to do. */
const PASOS = Number(process.env.PASOS ?? 45)
/**
 * One test runs for each seed: '1,2' becomes [1, 2] and so two runs.
 */
const SEMILLAS = (process.env.SEMILLAS ?? '1,2').split(',').map(Number)
/**
 * Fills the permission argument of the cancelling calls; typed as `never` it fits whatever type
 * they ask for.
 */
const permiso = {} as never

/**
 * The imports are dynamic so that they run when a device calls this, not once for both tills when
 * the test file loads.
 */
const traer = async () => {
  const { registrar } = await import('#registry')
  const { ListaSucursales } = await import('#data/settings/ListaSucursales')
  const { ListaProveedores } = await import('#features/suppliers/ListaProveedores')
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  // The test saves a supplier and a branch through these two lists right after opening, so they
  // must have loaded by then.
  await Promise.all([sucursales.carga, proveedores.carga])
  const { ListaArticulos } = await import('#features/catalogue/ListaArticulos')
  const { ListaVariantes } = await import('#features/catalogue/ListaVariantes')
  const { ListaLotes } = await import('#business/goods/ListaLotes')
  const { ListaSeries } = await import('#business/goods/ListaSeries')
  // Everything is spread into one flat object, which is why the tasks can write
  // `caja.ControladorIngreso`. Should two modules export the same name, the later spread wins.
  return {
    sucursales,
    proveedores,
    /** As after a restart: what is on the disk is all there is. */
    releer: () =>
      Promise.all([
        registrar('ListaArticulos', new ListaArticulos()).carga,
        registrar('ListaVariantes', new ListaVariantes()).carga,
        registrar('ListaLotes', new ListaLotes()).carga,
        registrar('ListaSeries', new ListaSeries()).carga,
      ]),
    ...(await import('#business/document/LineaDocumento')),
    ...(await import('#business/document/totales')),
    ...(await import('#business/goods/ListaLotes')),
    ...(await import('#business/goods/ListaSeries')),
    ...(await import('#data/database/ids')),
    ...(await import('#data/ledger/existencias')),
    ...(await import('#data/ledger/leerLibro')),
    ...(await import('#data/ledger/revisarLibro')),
    ...(await import('#features/catalogue/ListaVariantes')),
    ...(await import('#features/catalogue/ServicioArticulos')),
    ...(await import('#features/reports/warehouse/ParametrosReporte')),
    ...(await import('#features/reports/warehouse/tiposReporte')),
    ...(await import('./adjustment/ControladorAjusteStock')),
    ...(await import('./counts/ListaConteos')),
    ...(await import('./receipts/ControladorIngreso')),
    ...(await import('./receipts/ServicioIngresos')),
    ...(await import('./returns/ControladorNuevaDevolucion')),
    ...(await import('./returns/ServicioDevoluciones')),
    ...(await import('./transfers/ControladorTraspaso')),
  }
}

const abrir = (tienda: ReturnType<typeof nuevaTienda>) =>
  tienda.equipo({
    traer,
    modulos: { variantes: true, lotes: true, almacen: true, compras: true, reportes: true },
  })
type Caja = Awaited<ReturnType<typeof abrir>>

/** Each kind was entered twice, under two names. */
const CLASES = {
  ARROZ: { tallas: [''], de: { permiteDecimales: true } },
  PLAYERA: { tallas: ['M', 'G'], de: {} },
  CREMA: { tallas: [''], de: { perecedero: true } },
  TALADRO: { tallas: [''], de: { controlaSerie: true } },
} as const
type Clase = keyof typeof CLASES
/**
 * Object.keys gives plain strings, hence the cast. It keeps the order of the literal, so a seed
 * draws the same kinds on each run.
 */
const TODAS = Object.keys(CLASES) as Clase[]

/** Goods of one kind on the way. */
interface Movida {
  /**
   * The notebook goes by kind and not by product: ARROZ and ARROZ 2 share one count, so joining
   * them changes nothing in it.
   */
  readonly clase: Clase
  /**
   * Empty for kinds without sizes.
   */
  readonly talla: string
  readonly cantidad: number
  readonly lote?: string
  /**
   * One number for each piece of TALADRO, empty for the other kinds.
   */
  readonly series: readonly string[]
}

test.each(SEMILLAS)(
  'goods of all kinds agree with a notebook at both tills, though one joins products while the other is off (%i)',
  async semilla => {
    const azar = new Azar(semilla)
    const tienda = nuevaTienda()
    const cajas = [await abrir(tienda), await abrir(tienda)] as const
    const [primera, segunda] = cajas
    // Three rounds, because one is too few: the first till syncs before the second has sent its
    // changes, so it can learn of them in the second round at the earliest.
    const alDia = async () => {
      for (const caja of cajas) caja.linea.sinRed = false
      for (const caja of [...cajas, ...cajas, ...cajas]) await caja.sincronizar()
    }
    const idProveedor = (
      await primera.proveedores.guardar(primera.proveedores.nuevo({ nombre: 'SURTIDORA' }))
    ).idUuid
    for (const clase of TODAS)
      for (const nombre of [clase, `${clase} 2`]) {
        const { tallas, de } = CLASES[clase]
        const datos = { nombre, precioVenta: 100, precioCompra: 10, ...de }
        const { idUuid } = await primera.obtenerServicioArticulos().crearArticuloLocal(datos)
        const lista = primera.obtenerListaVariantes()
        await lista.carga
        // The empty size only keeps the loops uniform; no variant is saved for it, and such goods
        // are counted on the product itself.
        for (const talla of tallas) if (talla) await lista.guardar(lista.nuevo({ idProducto: idUuid, talla }))
      }
    const { idUuid: norte } = await primera.sucursales.guardar(
      primera.sucursales.nuevo({ nombre: 'Norte', activa: true }),
    )
    // The second till must know the new branch before it can be moved there on the next line.
    await alDia()
    await segunda.buscar('PreferenciasApp').cambiar({ sucursalOperativa: norte })
    const matriz = primera.sucursales.aqui.idUuid
    const lugar = (caja: Caja) => (caja === primera ? matriz : norte)
    const otra = (caja: Caja) => (caja === primera ? segunda : primera)

    // Pieces by `kind size branch`. A shelf that runs empty stays in the map with 0, so it is
    // still compared.
    const hay = new Map<string, number>()
    // The branch where each number lies now; a number that leaves the shop is deleted.
    const series = new Map<string, string>()
    // Pieces by batch UUID and branch, with a blank between them that `leer` splits at again.
    const lotes = new Map<string, number>()
    const documentos: { caja: Caja; cancelar: () => Promise<unknown> }[] = []
    // Log of the steps, shown as the message when a comparison fails, so that the run can be
    // followed.
    const hecho: string[] = []
    // Shared by both tills, so that no serial number is handed out twice.
    let numero = 0
    const sumar = (donde: Map<string, number>, cual: string, cuanto: number) =>
      donde.set(cual, redondear3((donde.get(cual) ?? 0) + cuanto))
    const mover = (
      { clase, talla, cantidad, lote, series: suyas }: Movida,
      sucursal: string,
      signo: 1 | -1,
    ) => {
      // Without a size two blanks meet: `ARROZ  <branch>`. `leer` builds its keys in the same way,
      // and the two must stay alike.
      sumar(hay, `${clase} ${talla} ${sucursal}`, signo * cantidad)
      if (lote) sumar(lotes, `${lote} ${sucursal}`, signo * cantidad)
      for (const serie of suyas) signo > 0 ? series.set(serie, sucursal) : series.delete(serie)
    }

    // Gives the one or two products of a kind that this till finds. After a join one name is gone
    // and drops out through `?? []`; a till that was off may still find both.
    const vivos = (caja: Caja, clase: Clase) =>
      [clase, `${clase} 2`].flatMap(
        nombre => caja.buscar('ListaArticulos').todos.find(uno => uno.nombre === nombre) ?? [],
      )
    const varianteDe = (caja: Caja, idUuid: string, talla: string) =>
      caja
        .obtenerListaVariantes()
        .deArticulo(idUuid)
        .find(una => una.talla === talla)
    /** What this till finds on its own shelves, of a product as it knows it. */
    const tomar = (caja: Caja) => {
      const [clase, aqui] = [azar.uno(TODAS), lugar(caja)]
      const articulo = azar.uno(vivos(caja, clase))
      const talla = azar.uno(CLASES[clase].tallas)
      const variante = varianteDe(caja, articulo.idUuid, talla)
      const lote = clase === 'CREMA' ? caja.obtenerLotes().quedan(articulo)[0] : undefined
      const suyas = clase === 'TALADRO' ? caja.obtenerSeries().enSucursal(articulo, aqui) : []
      // The narrowest count holds: that of the batch, else of the size, else of the product.
      const quedan = lote?.existencia ?? (variante ?? articulo).stock
      // With nothing to take the task ends without a trace, though the step still counts.
      if (quedan < 1 || (clase === 'CREMA' && !lote) || (clase === 'TALADRO' && !suyas.length))
        return undefined
      // At most three pieces, and no more than there are numbers: with 7 in stock and 2 numbers it
      // is at most 2. Kinds without numbers have a length of 0, which `|| 3` keeps from setting
      // the limit to none.
      const cantidad = azar.entero(1, Math.min(3, Math.floor(quedan), suyas.length || 3))
      const movida = {
        clase,
        talla,
        cantidad,
        lote: lote?.idUuid,
        series: suyas.slice(0, cantidad).map(({ serie }) => serie),
      }
      const renglon = { clave: caja.nuevoUuid(), articulo: articulo.idUuid, variante: variante?.idUuid }
      // `movida` goes to the notebook and `renglon` into the form; both carry the same quantity,
      // batch and numbers, or the comparison would mean nothing.
      return {
        articulo,
        movida,
        renglon: { ...renglon, cantidad, lote: lote?.idUuid, series: movida.series },
      }
    }

    // A task writes to the notebook only after the program has saved, so a failed save throws
    // before the two can part. What it returns, if anything, undoes both sides.
    const tareas = {
      async recibir(caja: Caja) {
        const c = new caja.ControladorIngreso()
        c.elegirProveedor(idProveedor)
        // The Set makes one line of a kind drawn twice. A receipt therefore has one or two lines,
        // and at most one of CREMA.
        const llegan = [...new Set([azar.uno(TODAS), azar.uno(TODAS)])].map((clase): Movida => {
          const cantidad = azar.entero(2, 9)
          const nuevas = Array.from({ length: clase === 'TALADRO' ? cantidad : 0 }, () => `T-${++numero}`)
          return { clase, talla: azar.uno(CLASES[clase].tallas), cantidad, series: nuevas }
        })
        for (const { clase, talla, cantidad, series: suyas } of llegan) {
          const articulo = azar.uno(vivos(caja, clase))
          c.renglones.agregar(articulo, cantidad, { variante: varianteDe(caja, articulo.idUuid, talla) })
          c.renglones.cambiar(c.renglones.todos.at(-1)!, { series: suyas })
        }
        const ingreso = (await c.f.guardar())!
        // The batch gets its UUID in saving, so it is read back from the saved lines. As only
        // CREMA brings one, `nuevos[0]` below belongs to that line.
        const nuevos = caja
          .obtenerIngresos()
          .lineasDe(ingreso)
          .flatMap(({ idLote }) => idLote || [])
        const movidas = llegan.map(movida =>
          movida.clase === 'CREMA' ? { ...movida, lote: nuevos[0] } : movida,
        )
        for (const movida of movidas) mover(movida, lugar(caja), 1)
        // Some of the pieces may have been sold by then. The notebook takes them off all the same:
        // 4 received, 3 sold and the receipt cancelled leave -3, and the tills must say so too.
        return async () => {
          await caja.obtenerIngresos().cancelarIngreso(ingreso, permiso)
          for (const movida of movidas) mover(movida, lugar(caja), -1)
        }
      },
      async vender(caja: Caja) {
        const { articulo, movida, renglon } = tomar(caja) ?? {}
        if (!articulo || !movida) return
        const lineas = [
          {
            ...caja.leerLineaDocumento({ nombreArticulo: articulo.nombre, precioUnitario: 100 }),
            idArticulo: articulo.idArticulo,
            cantidad: movida.cantidad,
            idVariante: renglon?.variante,
            idLote: movida.lote,
          },
        ]
        const venta = await caja.buscar('ServicioVentas').crearVenta({
          uuid: caja.nuevoUuid(),
          lineas,
          nombreCliente: '',
          descripcion: '',
          notas: '',
          aCredito: false,
          totales: caja.calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 }),
        })
        // The numbers are marked as sold in a call of their own, which needs the finished sale.
        if (movida.series.length)
          await caja.obtenerSeries().vender({ articulo, series: movida.series, mesesGarantia: 0 }, venta)
        mover(movida, lugar(caja), -1)
        return async () => {
          await caja.cancelar(venta.idUuid)
          mover(movida, lugar(caja), 1)
        }
      },
      async ajustar(caja: Caja) {
        const { movida, renglon } = tomar(caja) ?? {}
        if (!movida || !renglon) return
        const c = new caja.ControladorAjusteStock()
        c.f.cambiar('lineas', [renglon])
        // A form that was turned down would otherwise go unnoticed here, and the notebook would
        // run ahead of the books.
        expect(await c.f.guardar()).toBeDefined()
        mover(movida, lugar(caja), -1)
      },
      async devolver(caja: Caja) {
        const { movida, renglon } = tomar(caja) ?? {}
        if (!movida || !renglon) return
        const c = new caja.ControladorNuevaDevolucion()
        c.f.cambiar('proveedor', idProveedor)
        c.f.cambiar('descontarDeuda', true)
        c.f.cambiar('lineas', [renglon])
        const devolucion = (await c.f.guardar())!
        mover(movida, lugar(caja), -1)
        return async () => {
          await caja.obtenerDevoluciones().cancelar(devolucion, permiso)
          mover(movida, lugar(caja), 1)
        }
      },
      async traspasar(caja: Caja) {
        const { movida, renglon } = tomar(caja) ?? {}
        if (!movida || !renglon) return
        const c = new caja.ControladorTraspaso()
        await c.empezar({ origen: lugar(caja), destino: lugar(otra(caja)) })
        c.f.cambiar('lineas', [renglon])
        expect(await c.f.guardar()).toBeDefined()
        c.alCerrar()
        // Out first, then in: the first call deletes the serial numbers and the second sets them
        // at the other branch. The other way round they would be lost.
        mover(movida, lugar(caja), -1)
        mover(movida, lugar(otra(caja)), 1)
      },
      /** A piece more than the books know. */
      async contar(caja: Caja) {
        // Only kinds without batches or numbers, as the extra piece is noted with neither.
        const clase = azar.uno(['ARROZ', 'PLAYERA'] as const)
        const articulo = azar.uno(vivos(caja, clase))
        const talla = azar.uno(CLASES[clase].tallas)
        const conteos = caja.obtenerConteos()
        const conteo = await conteos.crear('', '')
        const suya = varianteDe(caja, articulo.idUuid, talla) ?? articulo
        const linea = (await conteos.leerLineas(conteo)).find(({ idUuid }) => idUuid === suya.idUuid)!
        // With 6 in the books 7 are counted, and closing the count adds the difference of 1.
        await conteos.contar(conteo, linea, suya.stock + 1, { contados: 1, conDiferencia: 1 })
        await conteos.cerrar(conteo)
        mover({ clase, talla, cantidad: 1, series: [] }, lugar(caja), 1)
      },
      async cancelar() {
        // Taken out of the list, so that nothing is cancelled twice; an empty list gives undefined
        // and the step does nothing. The undo runs on the till that made the document, whichever
        // was drawn for this step.
        const uno = documentos.splice(azar.entero(0, documentos.length - 1), 1)[0]
        await uno?.cancelar()
      },
      async unir(caja: Caja) {
        const [queda, sobra] = vivos(caja, azar.uno(TODAS))
        // Once a till knows of the join it finds a single product, and there is nothing left to
        // join. The notebook isn't touched.
        if (queda && sobra)
          await caja.obtenerServicioArticulos().unirArticulos([{ queda, sobra, datos: queda }])
      },
      async red(caja: Caja) {
        // Going offline only cuts the line; coming back syncs at once, with whatever both tills
        // did in between.
        caja.linea.sinRed = !caja.linea.sinRed
        if (!caja.linea.sinRed) await caja.sincronizar()
      },
    }
    type Tarea = keyof typeof tareas
    // Added to the nine task names these weigh the draw: `recibir`, `vender` and `red` stand three
    // times among 16 entries, `traspasar` twice, the others once.
    const usuales: Tarea[] = ['recibir', 'recibir', 'vender', 'vender', 'traspasar', 'red', 'red']

    /** What a till tells of each shelf, batch and number. */
    const leer = async (caja: Caja) => {
      const [tallas, idsLotes] = [
        caja.obtenerListaVariantes(),
        [...new Set([...lotes.keys()].map(clave => clave.split(' ')[0]!))],
      ]
      await Promise.all([tallas.carga, caja.obtenerLotes().carga, caja.obtenerSeries().carga])
      const articulos = TODAS.flatMap(clase => vivos(caja, clase))
      const enArticulo = await caja.existenciasPorSucursal(articulos.map(({ idUuid }) => idUuid))
      const enTalla = await caja.existenciasPorSucursal(
        tallas.todos.map(({ idUuid }) => idUuid),
        'variante',
      )
      const enLote = await caja.existenciasPorSucursal(idsLotes, 'lote')
      const estantes = new Map<string, number>()
      for (const clase of TODAS)
        for (const { idUuid, stock } of vivos(caja, clase))
          for (const sucursal of [matriz, norte]) {
            const suyas = tallas.deArticulo(idUuid)
            const total = enArticulo(idUuid, sucursal)
            // A product's own `stock` is that of the till's branch, so it can be compared only
            // there.
            if (sucursal === lugar(caja)) expect(stock).toBe(total)
            // The pieces of a product with sizes must add up to its total in each branch.
            if (suyas.length)
              expect(redondear3(suyas.reduce((suma, una) => suma + enTalla(una.idUuid, sucursal), 0))).toBe(
                total,
              )
            for (const una of suyas)
              sumar(estantes, `${clase} ${una.talla} ${sucursal}`, enTalla(una.idUuid, sucursal))
            // Both products of a kind add to the same key, joined or not.
            if (!suyas.length) sumar(estantes, `${clase}  ${sucursal}`, total)
          }
      for (const { idUuid } of articulos) {
        // The last balance of the product's history covers both branches together; a product that
        // never moved has no entry and counts as 0.
        const kardex = await caja.leerKardex(idUuid)
        expect(kardex.at(-1)?.saldo ?? 0).toBe(
          redondear3(enArticulo(idUuid, matriz) + enArticulo(idUuid, norte)),
        )
      }
      const informe = await caja
        .tiposOfrecidos()
        .find(({ clave }) => clave === 'inventario')!
        .hacer({ ...new caja.ParametrosReporte(), dias: { desde: new Date(), hasta: new Date() } })
      const deSeries = TODAS.flatMap(clase => vivos(caja, clase)).flatMap(articulo =>
        caja.obtenerSeries().enAlmacen(articulo),
      )
      return {
        estantes,
        informe: informe.secciones[0]!.filas.reduce((suma, fila) => suma + Number(fila.stock ?? 0), 0),
        lotes: Object.fromEntries(
          [...lotes.keys()].map(clave => [clave, enLote(...(clave.split(' ') as [string, string]))]),
        ),
        series: deSeries.map(({ serie, idSucursal }) => `${serie} ${idSucursal || matriz}`).sort(),
        errores: await caja.revisarLibro(),
      }
    }
    const comprobar = async () => {
      await alDia()
      // Each till is read twice. `releer` comes after the first reading, so the second one sees
      // lists rebuilt from the disk.
      for (const caja of [...cajas, ...cajas]) {
        const leido = await leer(caja)
        await caja.releer()
        // The stock report is compared with the till's own branch alone, so only the keys ending
        // in it are added up.
        const aqui = [...hay].filter(([clave]) => clave.endsWith(lugar(caja)))
        expect(
          {
            ...leido,
            estantes: Object.fromEntries([...hay.keys()].map(clave => [clave, leido.estantes.get(clave)])),
          },
          hecho.join('\n'),
        ).toEqual({
          estantes: Object.fromEntries(hay),
          informe: redondear3(aqui.reduce((suma, [, piezas]) => suma + piezas, 0)),
          lotes: Object.fromEntries(lotes),
          series: [...series].map(par => par.join(' ')).sort(),
          errores: [],
        })
      }
    }

    for (let paso = 1; paso <= PASOS; paso++) {
      const caja = azar.uno(cajas)
      const que = azar.uno([...usuales, ...(Object.keys(tareas) as Tarea[])])
      hecho.push(`caja ${cajas.indexOf(caja) + 1} ${que}`)
      const cancelar = await tareas[que](caja)
      if (cancelar) documentos.push({ caja, cancelar })
      // By default this checks after steps 15, 30 and 45. Each check also ends any outage, since
      // `alDia` puts both tills back online.
      if (paso % 15 === 0) await comprobar()
    }
    // Covers the steps after the last multiple of 15 when PASOS is another number.
    await comprobar()
  },
)
