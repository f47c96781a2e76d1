#pragma once

#include <vector>

#include "viewmodel/Context.h"

namespace vantrel {

/// The path from a data context to the member that a binding uses. It consists of member names separated by dots. "[3]"
/// is an item of a list. By default, the path starts at the nearest data context above the binding. With "#1" in front
/// it starts at the next one above that, and with "##" at the outermost one.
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

    /// The path as it is written in the template.
    String Text;

    /// The number after "#". -1 if the path doesn't start with "#".
    int32_t Depth() const { return Parsed().depth; }
    /// Returns true if the path contains neither names nor a "#".
    bool Empty() const { return Parsed().depth < 0 && Parsed().names.empty(); }
    /// The steps of the path, including those added with `AddMasterPath`.
    PathSteps Steps() const;

    /// Adds steps at the beginning of the path.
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
    std::vector<PathStep> _prefixSteps;
    // `_prefixSteps` and `_parts.names` together. Empty if there are no `_prefixSteps`.
    mutable std::vector<PathStep> _steps;
};

}
