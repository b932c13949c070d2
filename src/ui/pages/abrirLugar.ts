import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { abrirRuta, navegador } from '#nav/routes/navegador'
import { confirmar } from '../dialogs/dialogos'
import { senalarAjuste } from '../forms/senalarAjuste'

const AVISO = `Ya tienes una configuración de negocio. Si solo quieres encender o apagar módulos, usa «Módulos del negocio».

Si continúas y terminas el asistente otra vez:`

const QUE_CAMBIA = [
  'Puedes cambiar el giro (tipo de negocio) y qué módulos quedan encendidos.',
  'Puedes actualizar el nombre y datos del negocio.',
  'Puedes agregar productos sugeridos del catálogo (no borra los que ya tienes).',
  'No se borran ventas, clientes, inventario ni el historial.',
]

/** The first-run wizard once more; asks first where the business is set up already. */
async function reabrirAsistente(): Promise<void> {
  const seguro =
    requiereAsistenteInicial() ||
    (await confirmar('¿Volver a correr el asistente?', AVISO, {
      confirmar: 'Continuar',
      icono: 'rocket_launch_outlined',
      detalles: QUE_CAMBIA,
    }))
  if (seguro) await abrirRuta('/asistente-inicial', { argumentos: { reabrir: true } })
}

/** A page that a menu or a search offers; with the setting that is meant there. */
export function abrirLugar(ruta: string, ajuste?: string, { enPestana = false } = {}): Promise<unknown> {
  if (ruta === '/asistente-inicial') return reabrirAsistente()
  const abierta = abrirRuta(ruta, { enPestana, consulta: ajuste ? { ajuste } : undefined })
  // A tab has no address of its own that could name a setting.
  if (ajuste && navegador.pagina === navegador.shell) senalarAjuste(ajuste)
  return abierta
}
