import { createApplication } from '@/start/createApplication'

createApplication().mount('#application')
