/** What moved a pot's money, in words: one such movement, and the subgroup of all that name none. */
export const TIPOS_AHORRO: Readonly<Record<string, { uno: string; varios: string }>> = {
  DEPOSITO: { uno: 'Depósito', varios: 'Depósitos' },
  RETIRO: { uno: 'Retiro', varios: 'Retiros' },
  RENDIMIENTO: { uno: 'Rendimiento', varios: 'Rendimientos' },
  TRANSFERENCIA_SALIDA: { uno: 'Transferencia', varios: 'Transferencias enviadas' },
  TRANSFERENCIA_ENTRADA: { uno: 'Transferencia', varios: 'Transferencias recibidas' },
  PAGO_DEUDA: { uno: 'Pago de deuda', varios: 'Pagos de deudas' },
}
