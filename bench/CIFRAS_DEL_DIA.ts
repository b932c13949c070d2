/** What stands on the home page once the day's sales have been added up: "Ventas · 90 doc.". */
export const CIFRAS_DEL_DIA = /· \d+ doc\./
