#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// Remembers how many frames the device makes in a second.
class BackgroundFpsCounter : public Component {
    VANTREL_OBJECT(BackgroundFpsCounter)
    /// Seconds between two looks.
    float Frequency = 10;

protected:
    void EachFrame() override;

private:
    float _seconds = 0;
    int32_t _frames = 0;
};

/// Tells developers something by the text of its node.
class DevelopmentWarningMessageControl : public Component {
    VANTREL_OBJECT(DevelopmentWarningMessageControl)
protected:
    virtual String GetWarningString() { return "TEST WARNING"; }
    void EachFrame() override;
};

/// What is downloaded.
class AssetBundleStateView : public DevelopmentWarningMessageControl {
    VANTREL_OBJECT(AssetBundleStateView)
protected:
    String GetWarningString() override;
};

/// That the certificates which the program trusts end soon.
class ServerSertificateCheckerControl : public DevelopmentWarningMessageControl {
    VANTREL_OBJECT(ServerSertificateCheckerControl)
protected:
    String GetWarningString() override;

private:
    String _cached;
};

/// Opens the developers' popup when so many fingers are on the screen.
class DevelopmentPopupOpener : public Component {
    VANTREL_OBJECT(DevelopmentPopupOpener)
    int32_t TouchCount = 6;

protected:
    void EachFrame() override;

private:
    bool _wasTouched = false;
};

/// What is on its node isn't for players.
class OnlyProfilerSwitcher : public Component {
    VANTREL_OBJECT(OnlyProfilerSwitcher)
protected:
    void WhenEnabled() override;
};

}
