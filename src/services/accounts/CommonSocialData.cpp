#include "services/accounts/CommonSocialData.h"

#include "base/Clone.h"
#include "core/AppModel.h"
#include "services/accounts/UserSocialData.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

void ChangeSocialData(const Action<UserSocialData&>& change) {
    const auto user = AppModel::Settings().SocialUser();
    if (!user || !user->Data) return;
    auto changed = New<CommonSocialData>(*user);
    changed->Data = Clone(user->Data);
    change(*changed->Data);
    AppModel::Settings().SetSocialUser(changed);
}

}
