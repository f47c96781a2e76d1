#pragma once

#include <vector>

#include "base/Object.h"
#include "services/text/AcTree.h"

namespace vantrel {

/// Replaces swear words in texts. The word lists must be in lower case. The comparison ignores the case of the text.
/// Thread-safe.
class ProfanityFilter : public Object {
public:
    /// `words` are replaced if they are a whole word, `wordStarts` at the start of a word, and `wordParts` anywhere in
    /// a word. All lists can be null.
    ProfanityFilter(const List<String>& words, const List<String>& wordStarts, const List<String>& wordParts)
        : _words(words), _wordStarts(wordStarts), _wordParts(wordParts) {}

    /// Replaces each character of a swear word by `stub`.
    String Censor(const String& text, char stub) const;

private:
    class Scan;

    AcTree _words;
    AcTree _wordStarts;
    AcTree _wordParts;
};

}
