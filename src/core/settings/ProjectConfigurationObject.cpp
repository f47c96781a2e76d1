#include "core/settings/ProjectConfigurationObject.h"

#include "base/Dictionary.h"
#include "core/EngineConsole.h"
#include "core/LogManager.h"
#include "core/settings/ProgramData.h"
#include "json/JsonMain.h"
#include "system/FileAccess.h"
#include "system/Files.h"
#include "system/Monitor.h"

namespace vantrel {

static constinit Logger Log("ProjectConfiguration");

namespace {

struct Loaded {
    Monitor Lock;
    Dictionary<const TypeInfo*, Ref<ProjectConfiguration>> ByType =
        Dictionary<const TypeInfo*, Ref<ProjectConfiguration>>::New();
};
Loaded& All() {
    static auto& loaded = *new Loaded();  // never destroyed, because threads may read it until the program has ended
    return loaded;
}

String PathOf(const TypeInfo& type) { return ProgramDataPath(String::Concat({"Config/", type.name, ".json"})); }

/// Reads a configuration from its file. If the file is missing or contains null, returns a configuration with the
/// default values. This doesn't create a file.
Ref<ProjectConfiguration> Load(const TypeInfo& type) {
    const auto path = PathOf(type);
    auto object = Ref<Object>::Adopt(type.create());
    try {
        const String json = ReadFile(path);
        Ref<Object> read;
        JsonCore::DeserializeStr(json, type, &read);
        if (read) object = read;
    } catch (const FileNotFoundException&) {
        EngineConsole::Write("Created Runtime Config instance at " + path);
    }
    return object.Cast<ProjectConfiguration>();
}

}

/// Returns the configuration of this type, and loads it at its first use. If the file is damaged, prints and logs an
/// error and returns null. The next call then tries again.
Ref<ProjectConfiguration> ProjectConfiguration::Get(const TypeInfo& type) {
    auto& all = All();
    const MonitorLock lock(all.Lock);
    if (const auto* known = all.ByType.Find(&type)) return *known;
    try {
        const auto object = Load(type);
        object->OnLoaded();
        all.ByType.Add(&type, object);
        return object;
    } catch (...) {
        const auto message = "Failed to load isntance of " + type.Name();
        EngineConsole::Write(String::Concat({message, "\r\n", ExceptionRef::Current()->ToString()}));
        Log.Error(message, ExceptionRef::Current());
        return nullptr;
    }
}

void ProjectConfiguration::Reset(const TypeInfo& type) {
    const MonitorLock lock(All().Lock);
    All().ByType.Remove(&type);
}

}
