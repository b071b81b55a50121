export interface StudyClassDocument {
  classId: string
  type: 'StudyClass'
  teachers?: Record<string, unknown>
  students?: Record<string, unknown>
}

/** Lists the study classes of a teacher or student. The function is stored as text and runs in the database. */
export const studySchema = {
  _id: '_design/schema',
  views: {
    courseByUser: {
      map: `function (doc) {
  if (doc.type !== 'StudyClass') return
  var users = Object.assign({}, doc.teachers, doc.students)
  Object.keys(users).forEach(function (user) { emit(user) })
}`,
    },
  },
}
