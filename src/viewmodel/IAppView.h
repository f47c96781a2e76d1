/*
 * Gives access to the screens, popup layers, dialogs and resources through one interface. The
 * manager getters return references, so an implementation must store these pointers instead of
 * creating them per call.
 */
#pragma once

#include "base/Action.h"

namespace vantrel {

// The fixed underlying type lets the functions below use the enum without its values.
enum class SceneId : int32_t;
class IBundleManager;
class IDialogManager;
class IFormManager;
class IPopupManager;
class IResources;

/// Shows the screens and popups that the view-models describe, and opens scenes.
class IAppView : public Interface {
public:
    virtual bool IsHdModeSupported() const = 0;
    virtual bool IsHdModeSwitchable() const = 0;
    virtual bool IsHdModeEnabled() const = 0;
    virtual bool IsVideoAvailable() const = 0;
    virtual SceneId CurrentScene() const = 0;
    virtual void OpenUrl(const String& url) = 0;
    virtual void SwitchToScene(float delaySeconds, SceneId scene, Action<> onLoaded) = 0;

    virtual const Ref<IFormManager>& Forms() const = 0;
    // Each popup layer has its own manager of the same type. A check across layers, such as
    // `IsPopupOpen`, must ask several.
    virtual const Ref<IPopupManager>& Popups() const = 0;
    virtual const Ref<IPopupManager>& ModalPopups() const = 0;
    virtual const Ref<IPopupManager>& Alerts() const = 0;
    virtual const Ref<IPopupManager>& Notifications() const = 0;
    virtual const Ref<IPopupManager>& ErrorAlerts() const = 0;
    virtual const Ref<IBundleManager>& Bundles() const = 0;
    virtual const Ref<IResources>& Resources() const = 0;
    virtual const Ref<IDialogManager>& Dialogs() const = 0;
};

}
