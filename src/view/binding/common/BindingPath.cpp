/*
 * Splits the text of a path into an optional depth and a list of steps. The result is kept and
 * made anew only after `Text` has changed. Names from `AddMasterPath` are stored apart from it,
 * and `Steps` joins both when it is called.
 */
#include "view/binding/common/BindingPath.h"

#include "base/Number.h"
#include "base/Register.h"

namespace vantrel {

VANTREL_STRUCT(BindingPath, FIELD(Text))

void BindingPath::Split(std::string_view text, std::vector<PathStep>& to) {
    for (size_t at = 0; at <= text.size();) {
        const auto end = std::min(text.find('.', at), text.size());
        const auto name = text.substr(at, end - at);
        at = end + 1;
        // After a mark, a full stop remains in front: "#1.TitleText" leaves ".TitleText", which
        // begins with an empty name.
        if (name.empty()) continue;
        int32_t index = -1;
        // "[3]" gets the index 3, and "Count" gets -1. A failed parse also ends with -1.
        if (name.size() < 3 || name.front() != '[' || name.back() != ']' ||
            !TryParse(name.substr(1, name.size() - 2), index))
            index = -1;
        to.push_back({name, index});
    }
}

const BindingPath::Parts& BindingPath::Parsed() const {
    if (_parts.isParsed && _parts.text == Text) return _parts;
    _parts = {.text = Text, .isParsed = true};
    _steps.clear();
    auto rest = String::IsNullOrEmpty(Text) ? std::string_view() : Text.View();
    if (rest.starts_with('#')) {
        const auto end = std::min(rest.find('.'), rest.size());
        const auto mark = rest.substr(1, end - 1);
        int32_t depth = 0;
        // A mark that is no number, or a negative one, counts as 0.
        _parts.depth = mark == "#" ? MaxDepth : TryParse(mark, depth) ? std::max(depth, 0) : 0;
        rest.remove_prefix(end);
    }
    Split(rest, _parts.names);
    return _parts;
}

PathSteps BindingPath::Steps() const {
    // This must come first, because it clears `_steps` if `Text` has changed.
    const auto& names = Parsed().names;
    if (_masters.empty() || Empty()) return names;
    if (_steps.empty()) {
        _steps = _masters;
        _steps.insert(_steps.end(), names.begin(), names.end());
    }
    return _steps;
}

void BindingPath::AddMasterPath(const String& path) {
    std::vector<PathStep> names;
    if (!String::IsNullOrEmpty(path)) Split(path.View(), names);
    // The last call ends up in front: adding "B" and then "A" gives "A.B".
    _masters.insert(_masters.begin(), names.begin(), names.end());
    _steps.clear();
}

void BindingPath::ClearMasterPaths() {
    _masters.clear();
    _steps.clear();
}

String BindingPath::ToString() const {
    std::string text;
    if (_masters.empty() && Depth() >= 0) text = Depth() == MaxDepth ? "##" : "#" + std::to_string(Depth());
    for (const auto& step : Steps()) {
        if (!text.empty()) text += '.';
        text += step.Name.View();
    }
    return text;
}

}
