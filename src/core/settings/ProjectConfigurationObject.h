#pragma once

#include "base/Object.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// Base of the configurations that come with the program, each a JSON file "data/Config/TypeName.json" with the names
/// of its members in code:
///
///     class BuildSettings : public ProjectConfigurationObject<BuildSettings> { VANTREL_OBJECT(BuildSettings) ... };
///     const auto settings = BuildSettings::Instance();
class ProjectConfiguration : public Object {
protected:
    /// Runs once the object has its values.
    virtual void OnLoaded() {}

    static Ref<ProjectConfiguration> Get(const TypeInfo& type);
    static void Reset(const TypeInfo& type);
};

template <class T>
class ProjectConfigurationObject : public ProjectConfiguration {
public:
    /// Read on first use, from any thread. A missing file gives the default values; one that can't be read is reported
    /// on the console and gives nothing.
    static Ref<T> Instance() { return Ref<T>(static_cast<T*>(Get(*TypeOf<T>).Get())); }
    /// Forgets it; the next use reads it anew.
    static void ResetInstance() { Reset(*TypeOf<T>); }
};

}
