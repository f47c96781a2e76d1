#pragma once

#include "base/Dictionary.h"
#include "base/Ref.h"

namespace vantrel {

class AchievementType;
class AllianceAchievementBonusInfo;
class BattleResult;
class EffectInfo;
class EffectItem;
class LightEffectItem;
class Message;
class MessageInventoryItemData;
class TemporarySkin;
class UserPrize;

/// Any kind of reward. A `UserPrize` contains most of it. The other members are for rewards that a `UserPrize` can't
/// contain, for example the effects of a skin.
struct CombinedUserPrize {
    Ref<const UserPrize> Prize;
    double Antigen = 0;
    double GeneralEnergy = 0;
    int32_t Robberies = 0;  // permanent increase of the number of robberies
    Ref<const vantrel::BattleResult> BattleResult;
    List<Ref<MessageInventoryItemData>> MessageInventoryItems;
    List<Ref<const EffectInfo>> TempSkinEffects;  // effects of a skin, or active effects

    CombinedUserPrize(const Ref<const UserPrize>& prize) : Prize(prize) {}
    explicit CombinedUserPrize(const Message& message);
    CombinedUserPrize(const AchievementType& type, int32_t level);
    explicit CombinedUserPrize(const AllianceAchievementBonusInfo& info);
    explicit CombinedUserPrize(const TemporarySkin& skin);
    explicit CombinedUserPrize(const List<Ref<EffectItem>>& effects);
    explicit CombinedUserPrize(const List<Ref<LightEffectItem>>& effects);
    explicit CombinedUserPrize(const Dictionary<int32_t, int32_t>& items);
};

}
