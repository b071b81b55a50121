export interface StudyClassDocument {
  classId: string
  type: 'StudyClass'
  teachers?: Record<string, unknown>
  students?: Record<string, unknown>
}

/**
 * A design document with the view "courseByUser", which finds the study classes of a teacher or student. The database
 * runs the function, which has to be stored as text.
 */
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
