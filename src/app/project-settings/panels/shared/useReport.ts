import { shallowReactive } from 'vue'
import { write } from '@/app/common/records/write'
import { useServices } from '@/app/registry'
import type { Send } from '@/services/apiTypes'

export type Report = ReturnType<typeof useReport>

/** A table that the server takes a while to make, and the format in which the user wants it. */
export function useReport() {
  const { exportFormats, waitForAsyncDownload } = useServices()
  const formats = exportFormats.get().filter(({ tabular }) => tabular)

  const report = shallowReactive({
    formats,
    format: formats[0].name,
    isRunning: false,
    choose(format: string): void {
      report.format = format
    },
    async download(send: Send): Promise<void> {
      report.isRunning = true
      await Promise.allSettled([write<{ async_id: number }>({ send }).then(waitForAsyncDownload)])
      report.isRunning = false
    },
  })
  return report
}
