/** Marks of direction and joiners come along with a pasted text, and nobody sees them. */
export const withoutMarks = (text: string) => text.replace(/[\u200c-\u200f\u202a-\u202e\u2066-\u2069]/g, '')
