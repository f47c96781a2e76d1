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

/// The parameters with which the game was opened.
class LaunchData : public Object {
    VANTREL_OBJECT(LaunchData)
    /// The id of the game world that the player should enter, or null if the player can stay in the current one.
    std::optional<int32_t> ServerId;
    String Url;
    /// The place from which the game was opened. `OpenFromSupport` opens the support page. Other values have no effect.
    std::optional<int32_t> OpenFromKey;
};

/// Processes the parameters with which the game was opened, and passes links to their receivers. Use this class only on
/// the main thread.
class LaunchManager : public Object {
public:
    static constexpr int32_t OpenFromSupport = 2;

    using Receiver = Action<const Ref<DeepLinkData>&>;

    /// Asks the device to send launch parameters to this class.
    void Initialize();

    void ProcessLaunchParamsJson(const String& json);
    void ProcessLaunchParams(const Ref<LaunchData>& data);
    void ProcessDeepLink(const String& url);
    void ProcessGameDeeplink(const String& url);
    void ProcessGameDeeplink(const Ref<DeepLinkData>& data);
    /// Processes the last link again. When the link arrived, the player may have been in another game world. So call
    /// this after the player has entered the world of the link.
    void ContinueDeeplink() { ProcessDeepLink(_rawData); }

    /// Forgets the last link. Call this if the link is for another world than the player has selected.
    void DropDeeplink();
    const EventNoExcept<> OnDeeplinkDropped{"LaunchManager.OnDeeplinkDropped"};

    /// Adds a function that receives links with this target. Receivers of one target are called in the order in which
    /// they were added.
    void AddGameReceiver(DeepLinkTarget target, Receiver receiver);
    /// Raised if the game was opened without a link, but for a certain game world. The argument is the id of this
    /// world.
    const EventNoExcept<int32_t> OnServerChanged{"LaunchManager.OnServerChanged"};

    /// Returns the last link that the game has received, or null. Never returns links of Viber, because they contain a
    /// token.
    const String& RawData() const noexcept { return _rawData; }
    /// Like RawData(), but if there is no link, asks the device for the URL with which the game was opened. The sign-in
    /// sends the result to the game server.
    String InputUrl() const;
    const std::optional<int32_t>& PreferredServerId() const noexcept { return _preferredServerId; }
    void SetPreferredServerId(std::optional<int32_t> id) noexcept { _preferredServerId = id; }
    void ClearServerId() noexcept { _preferredServerId.reset(); }
    static bool IsMultiserverEnabled();

private:
    String _rawData;
    std::optional<int32_t> _preferredServerId;
    Dictionary<DeepLinkTarget, List<Receiver>> _receivers = Dictionary<DeepLinkTarget, List<Receiver>>::New();
};

}
