/** Marks of direction, joiners and blanks without width come along with a pasted text, and nobody sees them. */
export const withoutMarks = (text: string) =>
  text.replace(/[\u200b-\u200f\u202a-\u202e\u2060-\u2069\ufeff]/g, '')
