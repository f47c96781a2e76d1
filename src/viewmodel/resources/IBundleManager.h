#pragma once

#include "core/EventNoExcept.h"

namespace vantrel {

class Culture;
class ExceptionRef;
enum class GlobalEventGameLoadingProgress : int32_t;

/// Downloads the content of the game, which is packed in files called bundles. The login waits only for the required
/// bundles. Use this class only on the main thread.
class IBundleManager : public Interface {
public:
    /// Raised when the download of required content begins. Isn't raised if all required content is already stored on
    /// the device.
    virtual const EventNoExcept<>& RequiredDownloadingStarted() const = 0;
    /// Raised when the required content has been loaded or when loading has failed. The exception is null after a
    /// success. After a failure, call `Load` again.
    virtual const EventNoExcept<const ExceptionRef&>& RequiredLoaded() const = 0;
    /// The loaded part of the required content, from 0 to 1.
    virtual float Progress() const = 0;

    /// Reads the list of bundles from the manifest. Call this after the login has stored the manifest in the settings.
    virtual void Initialize() = 0;
    /// Stops all downloads and closes all bundles. Call this when the game restarts or the program ends.
    virtual void Uninitialize() = 0;
    /// Sets the player's language. Some content exists in several languages, and can be loaded only after this call.
    virtual void SetLocale(const Culture& culture) = 0;
    /// Loads the required content. If `loadExtraBundles` is true, loads the optional content after it. Raises the
    /// global event `stage` at the beginning and each time `Progress` changes.
    virtual void Load(GlobalEventGameLoadingProgress stage, bool loadExtraBundles) = 0;
};

}
