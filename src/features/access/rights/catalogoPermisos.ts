/**
 * What an employee can be allowed, in the words of the shop. Each line: the key and what it lets him do. A key without words comes and
 * goes with its module, and isn't offered: by itself it would open nothing here, and whoever has it keeps it for what else asks.
 */
const MODULOS: readonly [modulo: string, nombre: string, icono: string, claves: string, nota?: string][] = [
  [
    'ventas',
    'Ventas',
    'shopping_cart_outlined',
    `pag.ventas.crear Vender y cobrar en la caja
     pag.ventas.historial Ver el historial de ventas
     acc.ventas.ver_todas Ver las ventas de todos
     acc.ventas.descuento Dar descuentos
     acc.ventas.cancelar Cancelar ventas
     acc.ventas.eliminar_abono Eliminar abonos
     acc.ventas.ajustar_saldo Ajustar lo que se debe de una venta`,
  ],
  [
    'cobranza',
    'Cobranza',
    'payments_outlined',
    `pag.ventas.cobranza Ver lo que deben los clientes
     acc.ventas.cobrar Recibir abonos`,
  ],
  [
    'articulos',
    'Artículos',
    'inventory_2_outlined',
    `pag.articulos.listar Ver la lista de artículos
     pag.articulos.menu Menú de artículos
     pag.articulos.editar Editar artículos
     acc.articulos.mutar Crear y cambiar artículos
     acc.articulos.eliminar Eliminar artículos
     pag.articulos.departamentos Departamentos y categorías
     pag.articulos.etiquetas Imprimir etiquetas
     campo.articulos.precio_compra Ver el costo
     campo.articulos.proveedor Ver el proveedor
     campo.articulos.notas_internas Ver las notas internas
     campo.articulos.url_web Ver los enlaces web`,
  ],
  ['inventario', 'Inventario', 'fact_check_outlined', 'acc.inventario.ajustar Ajustar existencias'],
  [
    'almacen',
    'Almacén',
    'warehouse_outlined',
    `pag.almacen.menu Menú de almacén
     acc.almacen.kardex Ver el kárdex
     acc.almacen.devoluciones Devolver a proveedores
     acc.almacen.series Números de serie
     acc.almacen.reportes Reportes de almacén
     acc.almacen.alerta_stock`,
  ],
  [
    'clientes',
    'Clientes',
    'groups_outlined',
    `pag.clientes.listar Ver la lista de clientes
     acc.clientes.eliminar Eliminar / ocultar clientes`,
  ],
  ['proveedores', 'Proveedores', 'handshake_outlined', 'pag.proveedores.listar Ver la lista de proveedores'],
  [
    'crm',
    'Agenda y hojas de trabajo',
    'event_available_outlined',
    `pag.crm.agenda Su agenda
     pag.crm.agenda.equipo La agenda de todos
     pag.crm.hojas Sus hojas de trabajo
     pag.crm.hojas.equipo Las hojas de todos
     acc.crm.cita_proveedor Citas con proveedores
     acc.crm.reabrir_hoja Reabrir hojas cerradas`,
  ],
  [
    'tareas',
    'Tareas',
    'checklist_outlined',
    `pag.tareas.lista Sus tareas
     pag.tareas.equipo Las tareas de todos
     acc.tareas.crear Crear tareas
     acc.tareas.liquidar Terminar tareas
     acc.tareas.cancelar`,
  ],
  [
    'flota',
    'Flota',
    'local_shipping_outlined',
    `pag.flota.unidades Unidades
     pag.flota.hoja_dia Hoja del día
     acc.flota.asignar Asignar unidades
     acc.flota.ver_trayecto Ver trayectos
     acc.flota.limpiar_gps Limpiar datos de GPS`,
  ],
  [
    'monitoreo',
    'Monitoreo',
    'my_location',
    `pag.monitoreo.mapa
     acc.monitoreo.config Configurar el monitoreo`,
    'Con el módulo ve en el mapa dónde anda cada empleado.',
  ],
  [
    'reportes',
    'Reportes',
    'bar_chart',
    `pag.reportes.menu Menú de reportes
     acc.reportes.ventas Ventas
     acc.reportes.utilidad Utilidad
     acc.reportes.cxc Cuentas por cobrar
     acc.reportes.deuda_proveedores Deuda a proveedores
     acc.reportes.inventario Inventario
     acc.reportes.saldos Saldos del negocio
     acc.reportes.historial_cortes Historial de cortes
     acc.reportes.mas_vendidos Más vendidos
     acc.reportes.proyecciones Proyecciones
     acc.reportes.anomalias Movimientos raros
     acc.reportes.nl Preguntar a la IA`,
    'Las cifras del negocio se marcan una por una.',
  ],
  [
    'deudas',
    'Deudas del negocio',
    'account_balance_wallet_outlined',
    `pag.deudas.panel Ver las deudas
     acc.deudas.mutar Registrar deudas y pagos`,
  ],
  [
    'ahorros',
    'Ahorros',
    'savings_outlined',
    `pag.ahorros.panel Ver los ahorros
     acc.ahorros.mutar Mover ahorros
     acc.ahorros.ver_privados Ver los privados`,
  ],
  [
    'promociones',
    'Promociones',
    'sell_outlined',
    `pag.promociones.panel Ver promociones
     acc.promociones.mutar Crear y cambiar promociones`,
  ],
  [
    'licencias',
    'Licencias',
    'badge_outlined',
    `pag.licencias.menu Menú de licencias
     pag.licencias.listar Ver licencias
     acc.licencias.crear Crear licencias
     acc.licencias.mutar Cambiar licencias`,
  ],
  [
    'garantias_composturas',
    'Garantías y composturas',
    'build_outlined',
    `pag.garantias_composturas.listar Verlas
     acc.garantias_composturas.mutar Registrarlas`,
  ],
  [
    'etiquetas_cable',
    'Etiquetas de cable',
    'cable',
    `pag.etiquetas_cable.panel Verlas
     acc.etiquetas_cable.mutar Crearlas e imprimirlas`,
  ],
  [
    'cascos_cambio',
    'Cascos a cambio',
    'swap_horiz',
    `pag.cascos_cambio.panel Verlos
     acc.cascos_cambio.mutar Registrarlos`,
  ],
  [
    'encargos_mostrador',
    'Encargos sobre pedido',
    'assignment_outlined',
    `pag.encargos_mostrador.panel Verlos
     acc.encargos_mostrador.mutar Registrarlos`,
  ],
  [
    'cambios',
    'Cambios y garantías',
    'published_with_changes',
    `pag.cambios.panel Verlos
     acc.cambios.electrico Cambiar piezas eléctricas`,
  ],
  [
    'reparto_domicilio',
    'Reparto a domicilio',
    'delivery_dining',
    `pag.reparto_domicilio.panel Verlo
     acc.reparto_domicilio.mutar Registrarlo`,
  ],
  [
    'patio_entregas',
    'Patio y entregas',
    'yard_outlined',
    `pag.patio_entregas.panel Verlo
     acc.patio_entregas.mutar`,
  ],
  [
    'renta_herramienta',
    'Renta de herramienta',
    'handyman',
    `pag.renta_herramienta.panel Verla
     acc.renta_herramienta.mutar`,
  ],
  [
    'pedidos_especiales',
    'Pedidos especiales',
    'pending_actions',
    `pag.pedidos_especiales.panel Verlos
     acc.pedidos_especiales.mutar`,
  ],
  [
    'usuarios',
    'Usuarios',
    'manage_accounts_outlined',
    `pag.usuarios.admin Ver a los vendedores de la caja
     acc.usuarios.admin Agregar vendedores en la caja y cambiar su PIN`,
    'Los empleados con cuenta los administra un encargado: es el puesto que se elige al invitar.',
  ],
  [
    'dispositivos',
    'Equipos conectados',
    'devices_other_outlined',
    'pag.dispositivos.sesiones Ver y cerrar sesiones',
    'La nube solo muestra los equipos al dueño y a los encargados.',
  ],
  [
    'empresa',
    'Datos del negocio',
    'business_outlined',
    'pag.empresa.datos Ver y cambiar los datos, los módulos y las reglas de venta',
  ],
]

/**
 * A key with the words shown beside its tick. In the finished catalogue the words are never empty,
 * since lines without them end up in calladas.
 */
interface EntradaPermiso {
  clave: string
  etiqueta: string
}

/**
 * One module as the editor draws it. The inherited key and words are those of the module itself,
 * such as mod.ventas and Ventas. Every line of its text in MODULOS lands either in entradas or in
 * calladas, never in both.
 */
interface ModuloPermisos extends EntradaPermiso {
  icono: string
  /** What those rights don't do. */
  nota?: string
  /**
   * They keep the order of the lines in MODULOS, which is also the order of the ticks on screen.
   */
  entradas: readonly EntradaPermiso[]
  /** Keys that aren't offered. */
  calladas: readonly string[]
}

/**
 * Built once, when the module loads. The entry for tareas becomes mod.tareas with four entradas
 * and acc.tareas.cancelar as its one silent key; ventas gets seven entradas and no silent ones.
 */
export const catalogoPermisos: readonly ModuloPermisos[] = MODULOS.map(
  ([modulo, etiqueta, icono, claves, nota]) => {
    // The lines after the first carry the indentation of the template text, which trim takes off.
    // A blank line in a block would become an empty silent key, so the blocks must have none.
    const todas = claves.split('\n').map(linea => {
      // The first space ends the key and the rest are its words: "acc.ventas.cobrar Recibir
      // abonos" gives acc.ventas.cobrar and "Recibir abonos". Two spaces after a key would leave
      // one in front of the words.
      const [clave = '', ...palabras] = linea.trim().split(' ')
      // With no words left the join gives an empty text, and that alone decides below whether the
      // key is offered or silent.
      return { clave, etiqueta: palabras.join(' ') }
    })
    return {
      clave: `mod.${modulo}`,
      etiqueta,
      icono,
      nota,
      entradas: todas.filter(({ etiqueta }) => etiqueta),
      calladas: todas.flatMap(({ clave, etiqueta }) => (etiqueta ? [] : clave)),
    }
  },
)

/** Too much to come along with its module: each is ticked by itself. */
const DELICADAS = new Set([
  'acc.ventas.ver_todas',
  'acc.ventas.descuento',
  'acc.ventas.cancelar',
  'acc.ventas.eliminar_abono',
  'acc.ventas.ajustar_saldo',
  'acc.articulos.eliminar',
  'acc.clientes.eliminar',
  'acc.usuarios.admin',
  'acc.crm.cita_proveedor',
  'acc.crm.reabrir_hoja',
  'acc.monitoreo.config',
  'acc.tareas.cancelar',
  'acc.flota.asignar',
  'acc.flota.limpiar_gps',
  'acc.flota.ver_trayecto',
  'acc.reportes.ventas',
  'acc.reportes.utilidad',
  'acc.reportes.cxc',
  'acc.reportes.deuda_proveedores',
  'acc.reportes.inventario',
  'acc.reportes.saldos',
  'acc.reportes.historial_cortes',
  'acc.reportes.mas_vendidos',
  'acc.almacen.alerta_stock',
])

/** What the tick for a whole module gives, in words: who gets the reports without their figures would wonder. */
export const textoModuloEntero = (etiqueta: string, entradas: readonly EntradaPermiso[]): string =>
  `Todo el módulo ${etiqueta}${entradas.some(({ clave }) => DELICADAS.has(clave)) ? ', menos lo delicado' : ''}`

/**
 * The keys that go along with a module, silent ones included, so that clearing it leaves none of
 * those behind. The module's own key isn't among them: callers add it themselves.
 */
const suyasDe = ({ entradas, calladas }: ModuloPermisos) => [
  ...entradas.map(({ clave }) => clave),
  ...calladas,
]

/** Ticks or clears one key; with a module go the keys that belong to it. */
export function marcarPermiso(claves: ReadonlySet<string>, clave: string, si: boolean): Set<string> {
  // Works on a copy, so the set passed in stays as it was. The editor relies on this: it notices a
  // change by getting another set, not by looking into the one it has.
  const nuevas = new Set(claves)
  // Only a module's key is found here. For a single right modulo is undefined and nothing else
  // moves: ticking pag.ventas.crear doesn't tick mod.ventas.
  const modulo = catalogoPermisos.find(m => m.clave === clave)
  // Keys that start with campo. stay as they are both ways, so clearing mod.articulos leaves
  // campo.articulos.precio_compra ticked if it was. Delicate ones are held back only while
  // ticking: mod.ventas brings pag.ventas.crear and pag.ventas.historial, three keys with its own,
  // whereas clearing it removes all eight. A key both delicate and silent, like
  // acc.tareas.cancelar, isn't given by the module but still goes with it.
  const hijas = (modulo ? suyasDe(modulo) : []).filter(
    hija => !hija.startsWith('campo.') && !(si && DELICADAS.has(hija)),
  )
  // The key asked for is never filtered, which is how a delicate one gets in when it is ticked by
  // itself. Adding what is there or deleting what isn't changes nothing, so a repeated call gives
  // the same set. Keys that the catalogue doesn't know are left alone.
  for (const una of [clave, ...hijas]) nuevas[si ? 'add' : 'delete'](una)
  return nuevas
}

/**
 * Every key of the catalogue, each module's own in front of those that belong to it. The editor
 * goes through this list to learn what a role allows. As an employee's own list replaces the
 * role's rights, a key of the role that is missing here would be lost to him at the first change
 * saved; only those of the authorisation policy are added separately.
 */
export const clavesConocidas: readonly string[] = catalogoPermisos.flatMap(modulo => [
  modulo.clave,
  ...suyasDe(modulo),
])
