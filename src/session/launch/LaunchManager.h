#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "core/EventNoExcept.h"

namespace vantrel {

class DeepLinkData;
enum class DeepLinkTarget : int32_t;

/// What the game was opened with.
class LaunchData : public Object {
    VANTREL_OBJECT(LaunchData)
    /// The world that the player should play in.
    std::optional<int32_t> ServerId;
    String Url;
    /// Where the game was opened from.
    std::optional<int32_t> OpenFromKey;
};

/// Takes what the game is opened with from outside, and hands links to whoever serves them. Main thread only.
class LaunchManager : public Object {
public:
    static constexpr int32_t OpenFromSupport = 2;

    using Receiver = Action<const Ref<DeepLinkData>&>;

    /// From now on the device's launch parameters come here.
    void Initialize();

    void ProcessLaunchParamsJson(const String& json);
    void ProcessLaunchParams(const Ref<LaunchData>& data);
    void ProcessDeepLink(const String& url);
    void ProcessGameDeeplink(const String& url);
    void ProcessGameDeeplink(const Ref<DeepLinkData>& data);
    /// The last link once more, now that the player is in the world that came with it.
    void ContinueDeeplink() { ProcessDeepLink(_rawData); }

    /// The player chose another world than that of the last link: what it asked for is of no interest there.
    void DropDeeplink();
    const EventNoExcept<> OnDeeplinkDropped{"LaunchManager.OnDeeplinkDropped"};

    /// Those of one target are called in the order in which they came.
    void AddGameReceiver(DeepLinkTarget target, Receiver receiver);
    /// The game was opened for another world, without a link.
    const EventNoExcept<int32_t> OnServerChanged{"LaunchManager.OnServerChanged"};

    /// The last link. Never one of the messenger: those carry a token, and this goes to the game server.
    const String& RawData() const noexcept { return _rawData; }
    /// The address that the game was opened with, as the sign-in tells it; the same restriction holds.
    String InputUrl() const;
    const std::optional<int32_t>& PreferredServerId() const noexcept { return _preferredServerId; }
    void SetPreferredServerId(std::optional<int32_t> id) noexcept { _preferredServerId = id; }
    void ClearServerId() noexcept { _preferredServerId.reset(); }
    static bool IsEnableMultiserver();

private:
    String _rawData;
    std::optional<int32_t> _preferredServerId;
    Dictionary<DeepLinkTarget, List<Receiver>> _receivers = Dictionary<DeepLinkTarget, List<Receiver>>::New();
};

}
