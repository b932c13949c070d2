import type { TipoControl } from '#nav/keyboard/marcas'
import { type ObjetivoTeclado, recolectarObjetivos } from '#nav/keyboard/objetivos'
import { capaDeArriba } from '#nav/routes/capas'

type Regla = (objetivo: Pick<ObjetivoTeclado, 'tipo' | 'etiqueta' | 'icono'>) => boolean

const de =
  (...tipos: TipoControl[]): Regla =>
  ({ tipo }) =>
    tipos.includes(tipo)

/** Not the rows of a list, which may be called anything; a tile has an icon. */
const esMando: Regla = ({ tipo, icono }) => tipo !== 'tarjeta' || Boolean(icono)

/** "Crear" alone saves what is being filled in. */
const ALTA = /^(nuevo|nueva|agregar|crear(?!$)|añadir|alta)\b|\b(nuevo|nueva|agregar)\b/i
const ICONO_ALTA =
  /^(add(_rounded|_circle_outline|_circle_outlined)?|add_shopping_cart|person_add(_outlined|_alt_1_outlined)?)$/
/** What is there already goes somewhere: "Agregar al carrito", "Al carrito". */
const A_OTRO = /^(agregar )?al? /i
const esAlta: Regla = ({ etiqueta, icono = '' }) =>
  !A_OTRO.test(etiqueta) && (ICONO_ALTA.test(icono) || ALTA.test(etiqueta))
const REFRESCO = /refrescar|recargar|actualizar|sincronizar/i
const ICONO_REFRESCO = /^(refresh|refresh_rounded|sync|cloud_sync_outlined)$/
const CIERRE = /^(guardar|confirmar|aceptar|aplicar|entrar|continuar|iniciar|grabar|cobrar|listo)\b/i

/** What each of the keys presses: the first control that fits its first rule, else its second … */
export const reglasRapidas = {
  buscar: [de('buscador'), de('campoTexto')],
  nuevo: [de('fab'), o => esMando(o) && esAlta(o)],
  // A tile or a tab leads away from what is to be read again.
  refrescar: [o => o.tipo !== 'tarjeta' && (ICONO_REFRESCO.test(o.icono ?? '') || REFRESCO.test(o.etiqueta))],
  guardar: [
    ({ tipo, etiqueta }) => tipo === 'botonPrimario' && CIERRE.test(etiqueta),
    ({ tipo, etiqueta }) => (tipo === 'boton' || tipo === 'botonIcono') && CIERRE.test(etiqueta),
  ],
} satisfies Record<string, Regla[]>

export const elegirRapida = <T extends Pick<ObjetivoTeclado, 'tipo' | 'etiqueta' | 'icono'>>(
  reglas: readonly Regla[],
  objetivos: readonly T[],
): T | undefined => reglas.map(regla => objetivos.find(regla)).find(Boolean)

const hacer = (reglas: readonly Regla[]) => () => {
  const objetivo = elegirRapida(reglas, recolectarObjetivos(capaDeArriba()))
  objetivo?.accion()
  return Boolean(objetivo)
}

/** Press the one control of the page in front that the key is for; false when there is none. */
export const accionBuscar = hacer(reglasRapidas.buscar)
export const accionNuevo = hacer(reglasRapidas.nuevo)
export const accionRefrescar = hacer(reglasRapidas.refrescar)
export const accionGuardar = hacer(reglasRapidas.guardar)
