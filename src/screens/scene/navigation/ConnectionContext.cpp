#include "screens/scene/navigation/ConnectionContext.h"

#include "base/Register.h"
#include "services/game/GameServerConnectionStatus.h"

namespace vantrel {

VANTREL_TYPE(ConnectionContext, SimpleContext, "Assets.Mobile.ViewModel.MainScene.ConnectionContext", FIELD(IsLost))

void ConnectionContext::OnEnabled() {
    const auto show = [this] { IsLost.Set(GameServerConnectionStatus::IsLost()); };
    _subscriber.Subscribe<GlobalEventConnectionChanged>("ConnectionContext", [show](const auto&) { show(); });
    show();
}

}
