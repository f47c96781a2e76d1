#pragma once

namespace vantrel {

/// Starts what the device does for the game: crash reports, analytics, push notifications, the advertising id. Once, on
/// the main thread, after `AppModel::Init`. What fails or isn't there stands in nobody's way.
void StartPlatformServices();

}
