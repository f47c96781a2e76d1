#pragma once

#include <vector>

#include "viewmodel/Context.h"

namespace vantrel {

/// How a binding names what it shows: members of contexts, joined by full stops. "[3]" is an item of a list. A mark in
/// front tells where to start: "#0" or nothing at the nearest data context above the binding, "#1" at the next one up,
/// "##" at the outermost.
///
///     Text: {Path: "Selected.Rewards.[0].Count"}
///     Title: {Path: "#1.TitleText"}
class BindingPath {
public:
    static const TypeInfo ThisType;
    static constexpr int32_t MaxDepth = INT32_MAX;

    BindingPath() = default;
    BindingPath(String text) : Text(std::move(text)) {}
    BindingPath(const char* text) : Text(text) {}

    /// As the template has it.
    String Text;

    /// -1 without a mark.
    int32_t Depth() const { return Parsed().depth; }
    /// It names nothing, not even a data context.
    bool Empty() const { return Parsed().depth < 0 && Parsed().names.empty(); }
    /// Its names with all that stands in front of them.
    PathSteps Steps() const;

    /// Puts names in front, the innermost first.
    void AddMasterPath(const String& path);
    void ClearMasterPaths();
    String ToString() const;

private:
    struct Parts {
        String text;
        int32_t depth = -1;
        std::vector<PathStep> names;
        bool isParsed = false;
    };
    const Parts& Parsed() const;
    static void Split(std::string_view text, std::vector<PathStep>& to);

    mutable Parts _parts;
    std::vector<PathStep> _masters;
    mutable std::vector<PathStep> _steps;  // both, once there are masters
};

}
