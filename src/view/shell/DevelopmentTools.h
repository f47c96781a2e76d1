#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// Measures how many frames per second the device shows.
class BackgroundFpsCounter : public Component {
    VANTREL_OBJECT(BackgroundFpsCounter)
    /// The time between two measurements, in seconds.
    float Frequency = 10;

protected:
    void EachFrame() override;

private:
    float _seconds = 0;
    int32_t _frames = 0;
};

/// Shows a message for developers in the text of its node.
class DevelopmentWarningMessageControl : public Component {
    VANTREL_OBJECT(DevelopmentWarningMessageControl)
protected:
    virtual String GetWarningString() { return "TEST WARNING"; }
    void EachFrame() override;
};

/// Shows which bundle is being downloaded.
class AssetBundleStateView : public DevelopmentWarningMessageControl {
    VANTREL_OBJECT(AssetBundleStateView)
protected:
    String GetWarningString() override;
};

/// Warns if the certificates that the program trusts will soon expire.
class ServerSertificateCheckerControl : public DevelopmentWarningMessageControl {
    VANTREL_OBJECT(ServerSertificateCheckerControl)
protected:
    String GetWarningString() override;

private:
    String _cached;
};

/// Opens the popup for developers when `TouchCount` fingers touch the screen.
class DevelopmentPopupOpener : public Component {
    VANTREL_OBJECT(DevelopmentPopupOpener)
    int32_t TouchCount = 6;

protected:
    void EachFrame() override;

private:
    bool _wasTouched = false;
};

/// Hides its node from players.
class OnlyProfilerSwitcher : public Component {
    VANTREL_OBJECT(OnlyProfilerSwitcher)
protected:
    void WhenEnabled() override;
};

}
