/*
 * Escapes and unescapes URL text, reads the scheme and the query parameters of a URL, and masks
 * values in text that contains URLs. The functions keep no state and can be called in any order.
 * Parsing a query doesn't unescape it, so names and values come back as they stand in the URL.
 * Masking makes one pass from left to right and copies the text between the hidden ranges
 * unchanged.
 */
#include "base/text/Url.h"

#include <algorithm>
#include <string>

#include "base/Guid.h"
#include "base/List.h"
#include "base/text/Hex.h"
#include "base/text/Utf8.h"

namespace vantrel {

static bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
static bool IsLetterOrDigit(char c) { return IsLetter(c) || (c >= '0' && c <= '9'); }

// Works on bytes, so a UTF-8 character becomes several escapes: "é" is written as "%C3%A9".
String EscapeUrl(std::string_view text) {
    constexpr std::string_view UnescapedSigns = "-_.~";
    std::string escaped;
    escaped.reserve(text.size());
    for (const char c : text) {
        if (IsLetterOrDigit(c) || UnescapedSigns.find(c) != UnescapedSigns.npos) {
            escaped += c;
            continue;
        }
        escaped += '%';
        // Without the cast, a byte above 0x7F could be negative where `char` is signed, and so
        // would the index.
        escaped += "0123456789ABCDEF"[static_cast<unsigned char>(c) >> 4];
        escaped += "0123456789ABCDEF"[static_cast<unsigned char>(c) & 15];
    }
    return escaped;
}

String UnescapeUrl(std::string_view text, PlusSign plus) {
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        // Two characters must follow the '%'. An incomplete or invalid escape such as "%4" or
        // "%zz" is kept as it is.
        if (text[i] == '%' && text.size() - i > 2) {
            const int high = HexDigit(text[i + 1]), low = HexDigit(text[i + 2]);
            if (high >= 0 && low >= 0) {
                result += static_cast<char>(high << 4 | low);
                i += 2;
                continue;
            }
        }
        result += text[i] == '+' && plus == PlusSign::IsSpace ? ' ' : text[i];
    }
    // Repair only the complete text, because one character can be spread over several escapes.
    return Utf8::Repaired(result);
}

String GetScheme(const String& url) {
    auto all = url.ViewOrEmpty();
    // std::min() turns `npos` into the size, so a blank text becomes empty instead of being cut
    // out of range.
    all.remove_prefix(std::min(all.find_first_not_of(" \t\r\n"), all.size()));
    const auto scheme = all.substr(0, std::min(all.find(':'), all.size()));
    // Equal sizes mean that there is no ':'.
    if (scheme.size() == all.size() || scheme.empty() || !IsLetter(scheme[0])) return nullptr;
    for (const char c : scheme)
        if (!IsLetterOrDigit(c) && c != '+' && c != '-' && c != '.') return nullptr;
    return String(scheme).ToLower();
}

std::vector<std::pair<String, String>> ParseQuery(const String& url) {
    auto query = url.ViewOrEmpty();
    // Without a '?', the whole text is taken as the query.
    if (const auto mark = query.find('?'); mark != query.npos) query.remove_prefix(mark + 1);
    std::vector<std::pair<String, String>> parameters;
    for (const auto& piece : String(query).Split('&')) {
        const auto parts = piece.Split('=');
        parameters.emplace_back(parts[0], parts.Count() == 2 ? parts[1] : String(""));
    }
    return parameters;
}

String HideQueryValues(const String& text) {
    const auto all = text.ViewOrEmpty();
    const auto isOfName = [](char c) {
        return IsLetterOrDigit(c) || std::string_view("-_.~%[]").find(c) != std::string_view::npos;
    };
    // In JSON, the equals sign may be written as an escape sequence.
    constexpr std::string_view EqualsSigns[] = {"=", "\\u003d", "\\u003D"};

    std::string shown;
    size_t copied = 0;  // `shown` already contains the text before this position of `all`, without its secrets
    // Calls must go from left to right, with `from` not before `copied`.
    const auto hide = [&](size_t from, size_t to) {
        shown.append(all.substr(copied, from - copied)).append("...");
        copied = to;
    };
    for (size_t i = 0; (i = all.find_first_of("/?&#", i)) != all.npos;) {
        if (all[i++] == '/') {
            const auto before = all.substr(0, i);
            if (before.ends_with("//") || before.ends_with("\\/\\/")) {  // hide a name and a password before the host
                const auto host = all.substr(i, all.find_first_of("/\\?# \t\r\n\"'", i) - i);
                // Search from the end, since a password may contain '@' itself. The '@' stays:
                // "//a:b@host" becomes "//...@host".
                if (const auto at = host.rfind('@'); at != host.npos) {
                    hide(i, i + at);
                    i += at;
                    continue;
                }
            }
            const size_t part = i;  // hide the next part of the path if it is a GUID
            i = std::min(all.find_first_not_of("0123456789abcdefABCDEF-", part), all.size());
            if (Guid key; Guid::TryParse(all.substr(part, i - part), key)) hide(part, i);
            continue;
        }
        // A parameter may begin after '?', '&' or '#'. If there is an equals sign after its name, hide its value.
        while (i < all.size() && isOfName(all[i])) ++i;
        for (const auto sign : EqualsSigns) {
            if (!all.substr(i).starts_with(sign)) continue;
            const size_t value = i + sign.size();
            // '/' and '?' don't end a value, so a URL inside it is hidden too. `i` stops at the
            // '&', where the next search finds the following parameter: "?a=1&b=2" becomes
            // "?a=...&b=...".
            i = std::min(all.find_first_of("&# \t\r\n\"'<>", value), all.size());
            if (i != value) hide(value, i);
            break;
        }
    }
    // A hidden range always follows a delimiter, so `copied` is 0 only if nothing was hidden.
    return copied ? String(shown.append(all.substr(copied))) : text;
}

}
