#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// Measures the average number of frames per second and stores it in the settings. The login sends it to the server.
class BackgroundFpsCounter : public Component {
    VANTREL_OBJECT(BackgroundFpsCounter)
    /// The length of a measurement, in seconds.
    float Frequency = 10;

protected:
    void EachFrame() override;

private:
    float _seconds = 0;
    int32_t _frames = 0;
};

/// The base class of components that show a message for developers. `GetWarningString` returns the message, which is
/// written into the `Text` of the node.
class DevelopmentWarningMessageControl : public Component {
    VANTREL_OBJECT(DevelopmentWarningMessageControl)
protected:
    virtual String GetWarningString() { return "TEST WARNING"; }
    void EachFrame() override;
};

/// Shows the name and the progress of the asset bundle that is being downloaded.
class AssetBundleStateView : public DevelopmentWarningMessageControl {
    VANTREL_OBJECT(AssetBundleStateView)
protected:
    String GetWarningString() override;
};

/// Shows a warning if a certificate in the project's list (`HttpsHandler`) expires within three months.
class ServerCertificateCheckerControl : public DevelopmentWarningMessageControl {
    VANTREL_OBJECT(ServerCertificateCheckerControl)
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

}
