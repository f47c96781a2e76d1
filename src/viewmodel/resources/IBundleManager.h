#pragma once

#include "core/EventNoExcept.h"

namespace vantrel {

class Culture;
class ExceptionRef;
enum class GlobalEventGameLoadingProgress : int32_t;

/// Downloads the content of the game during the login. Use this class only on the main thread.
class IBundleManager : public Interface {
public:
    /// Raised when content that is needed before the game starts must be downloaded.
    virtual const EventNoExcept<>& RequiredDownloadingStarted() const = 0;
    /// Raised when the required content has been loaded or when loading has failed. The exception is null after a
    /// success. After a failure, call `Load` again.
    virtual const EventNoExcept<const ExceptionRef&>& RequiredLoaded() const = 0;
    /// The loaded part of the required content, from 0 to 1.
    virtual float Progress() const = 0;

    /// Call this after the settings have received the manifest.
    virtual void Initialize() = 0;
    /// Releases everything. Call this when the game restarts or the program ends.
    virtual void Uninitialize() = 0;
    /// Content that differs by language is loaded only after this call.
    virtual void SetLocale(const Culture& culture) = 0;
    /// Loads the required content and, if `loadExtraBundles` is true, then the rest. Raises the global event `stage`
    /// each time `Progress` changes.
    virtual void Load(GlobalEventGameLoadingProgress stage, bool loadExtraBundles) = 0;
};

}
