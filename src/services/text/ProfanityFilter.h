#pragma once

#include <vector>

#include "base/Object.h"
#include "services/text/AcTree.h"

namespace vantrel {

/// Hides forbidden words. Its lists are in lower case; texts are compared without regard to it. From any thread.
class ProfanityFilter : public Object {
public:
    /// Any list may be absent. Starts are hidden at the beginning of a word, parts anywhere in it.
    ProfanityFilter(const List<String>& words, const List<String>& wordStarts, const List<String>& wordParts)
        : _words(words), _wordStarts(wordStarts), _wordParts(wordParts) {}

    /// With `stub` for each character of them.
    String Censor(const String& text, char stub) const;

private:
    class Scan;

    AcTree _words;
    AcTree _wordStarts;
    AcTree _wordParts;
};

}
