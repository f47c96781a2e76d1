#pragma once

#include "base/Object.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// The base class of settings that belong to the program. They are stored in "data/Config/TypeName.json", with the
/// names that the members have in JSON:
///
///     class BuildSettings : public ProjectConfigurationObject<BuildSettings> { VANTREL_OBJECT(BuildSettings) ... };
///     const auto settings = BuildSettings::Instance();
class ProjectConfiguration : public Object {
protected:
    /// Called after all values were loaded.
    virtual void OnLoaded() {}

    static Ref<ProjectConfiguration> Get(const TypeInfo& type);
    static void Reset(const TypeInfo& type);
};

template <class T>
class ProjectConfigurationObject : public ProjectConfiguration {
public:
    /// Returns the settings, which are loaded when they are first used. Can be called from any thread. If the file is
    /// missing, returns the default values. If the file is invalid, prints an error and returns null.
    static Ref<T> Instance() { return Ref<T>(static_cast<T*>(Get(*TypeOf<T>).Get())); }
    /// Forgets the loaded settings, so that the next Instance() loads the file again.
    static void ResetInstance() { Reset(*TypeOf<T>); }
};

}
