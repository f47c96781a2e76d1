#pragma once

#include "core/EventNoExcept.h"

namespace vantrel {

class Culture;
class ExceptionRef;
enum class GlobalEventGameLoadingProgress : int32_t;

/// The content that is downloaded, as the login drives it. Main thread only.
class IBundleManager : public Interface {
public:
    /// Something that must be there before play has to come over the network.
    virtual const EventNoExcept<>& RequiredDownloadingStarted() const = 0;
    /// All of it is there; or not, which the exception tells. Another `Load` tries again.
    virtual const EventNoExcept<const ExceptionRef&>& RequiredLoaded() const = 0;
    /// Of what is required, from 0 to 1.
    virtual float Progress() const = 0;

    /// Once the settings have the manifest.
    virtual void Initialize() = 0;
    /// Forgets everything, when the program ends.
    virtual void Uninitialize() = 0;
    /// Until then nothing is loaded that differs by language.
    virtual void SetLocale(const Culture& culture) = 0;
    /// What must be there before play, and if asked for, then the rest. `stage` is raised whenever there is progress.
    virtual void Load(GlobalEventGameLoadingProgress stage, bool loadExtraBundles) = 0;
};

}
