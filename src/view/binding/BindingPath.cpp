#include "view/binding/BindingPath.h"

#include "base/Number.h"
#include "base/Register.h"

namespace vantrel {

VANTREL_STRUCT(BindingPath, FIELD(Text))

/// Splits a path such as "Items.[2].Name" into its steps. A number in brackets is an index of a list.
void BindingPath::Split(std::string_view text, std::vector<PathStep>& to) {
    for (size_t position = 0; position <= text.size();) {
        const auto end = std::min(text.find('.', position), text.size());
        const auto name = text.substr(position, end - position);
        position = end + 1;
        if (name.empty()) continue;
        const bool isInBrackets = name.size() >= 3 && name.front() == '[' && name.back() == ']';
        int32_t index = -1;
        // A step without an index in brackets is a name. Its index is -1.
        if (!isInBrackets || !TryParse(name.substr(1, name.size() - 2), index)) index = -1;
        to.push_back({name, index});
    }
}

/// Parses `Text`, or returns the earlier result if `Text` hasn't changed. A path can begin with its depth, such as
/// "#1.Name". "##" stands for the outermost context.
const BindingPath::Parts& BindingPath::Parsed() const {
    if (_parts.isParsed && _parts.text == Text) return _parts;
    _parts = {.text = Text, .isParsed = true};
    _steps.clear();
    auto rest = String::IsNullOrEmpty(Text) ? std::string_view() : Text.View();
    if (rest.starts_with('#')) {
        const auto end = std::min(rest.find('.'), rest.size());
        const auto depthText = rest.substr(1, end - 1);
        int32_t depth = 0;
        const bool isNumber = TryParse(depthText, depth);
        // A single "#" without a number means the nearest data context, like "#0". For "##", `depthText` is the second
        // '#'.
        _parts.depth = isNumber ? std::max(depth, 0) : 0;
        if (depthText == "#") _parts.depth = MaxDepth;
        rest.remove_prefix(end);
    }
    Split(rest, _parts.names);
    return _parts;
}

PathSteps BindingPath::Steps() const {
    const auto& names = Parsed().names;
    // Without prefixes, the steps are those of the text.
    if (_prefixSteps.empty() || Empty()) return names;
    if (_steps.empty()) {
        _steps = _prefixSteps;
        _steps.insert(_steps.end(), names.begin(), names.end());
    }
    return _steps;
}

void BindingPath::AddMasterPath(const String& path) {
    std::vector<PathStep> names;
    if (!String::IsNullOrEmpty(path)) Split(path.View(), names);
    // The binding adds the prefix of the nearest node first, and then those of the nodes above. So each new prefix
    // comes before the earlier ones.
    _prefixSteps.insert(_prefixSteps.begin(), names.begin(), names.end());
    _steps.clear();
}

void BindingPath::ClearMasterPaths() {
    _prefixSteps.clear();
    _steps.clear();
}

/// Returns the path for the log. If nodes have added prefixes, returns all steps without the depth, such as
/// "Job.TimeLeft". Otherwise returns the path as a template contains it, such as "#1.Name".
String BindingPath::ToString() const {
    std::string text;
    if (_prefixSteps.empty() && Depth() >= 0) text = Depth() == MaxDepth ? "##" : "#" + std::to_string(Depth());
    for (const auto& step : Steps()) {
        if (!text.empty()) text += '.';
        text += step.Name.View();
    }
    return text;
}

}
