#include "services/text/ProfanityFilter.h"

#include <algorithm>

#include "base/text/Utf8.h"

namespace vantrel {

/// Finds the swear words in one text and replaces them.
class ProfanityFilter::Scan {
public:
    explicit Scan(std::string_view text) : _text(text) {
        for (const char32_t c : Utf8::Characters(text)) _characters.push_back(Utf8::ToLower(c));
        _isHidden.resize(_characters.size());
    }

    /// Returns true if the character belongs to a word. Other characters, such as spaces and digits, separate words.
    /// Decorative letters (above U+FFFF) separate words too, so a swear word next to them is still found.
    static bool IsLetter(char32_t c) noexcept { return c <= 0xFFFF && Utf8::IsLetter(c); }

    /// Hides the swear words of `tree` if a word of the text starts with them. For example, "dam" also hides the start
    /// of "damage". If `wholeWords` is true, "dam" hides only the word "dam".
    void FindWords(const AcTree& tree, bool wholeWords) {
        int32_t node = AcTree::Root;
        const int32_t count = static_cast<int32_t>(_characters.size());
        for (int32_t i = 0; i < count; ++i) {
            const char32_t c = _characters[i];
            if (node == AcTree::Root) {
                if (i == 0 || !IsLetter(_characters[i - 1])) node = std::max(tree.Find(node, c), AcTree::Root);
                continue;
            }
            if (const int32_t next = tree.Find(node, c); next >= 0) {
                node = next;
                continue;
            }
            if (!wholeWords || !IsLetter(c)) Hide(i, tree.KeywordLength(node));
            node = AcTree::Root;
        }
        Hide(count, tree.KeywordLength(node));
    }

    void FindParts(const AcTree& tree) {
        int32_t node = AcTree::Root;
        for (int32_t i = 0; i < static_cast<int32_t>(_characters.size()); ++i) {
            node = tree.Transit(node, _characters[i]);
            Hide(i + 1, tree.MaxKeywordLength(node));
        }
    }

    String Censored(const String& original, char stub) const {
        if (!_isAnyHidden) return original;
        std::string result;
        size_t at = 0;
        for (const bool isHidden : _isHidden) {
            const size_t from = at;
            Utf8::Next(_text, at);
            if (isHidden)
                result += stub;
            else
                result += _text.substr(from, at - from);
        }
        return result;
    }

private:
    void Hide(int32_t end, int32_t length) {
        if (!length) return;
        std::fill(_isHidden.begin() + end - length, _isHidden.begin() + end, true);
        _isAnyHidden = true;
    }

    std::string_view _text;
    std::vector<char32_t> _characters;
    std::vector<bool> _isHidden;
    bool _isAnyHidden = false;
};

String ProfanityFilter::Censor(const String& text, char stub) const {
    if (String::IsNullOrEmpty(text)) return text;
    Scan scan(text);
    scan.FindWords(_words, /*wholeWords=*/true);
    scan.FindWords(_wordStarts, /*wholeWords=*/false);
    scan.FindParts(_wordParts);
    return scan.Censored(text, stub);
}

}
