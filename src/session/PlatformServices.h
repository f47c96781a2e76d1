#pragma once

namespace vantrel {

/// Starts the services of the device: crash reports, analytics, push notifications and the advertising id. Call this
/// once, on the main thread, after `AppModel::Init`. Services that fail or don't exist are skipped.
void StartPlatformServices();

}
