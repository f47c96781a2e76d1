#pragma once

#include "base/Dictionary.h"
#include "base/Ref.h"

namespace vantrel {

class AchievementType;
class AlianceAchievementBonusInfo;
class BattleResult;
class EffectInfo;
class EffectItem;
class LightEffectItem;
class Message;
class MessageInventoryItemData;
class TemporarySkin;
class UserPrize;

/// Any reward in one form: a prize, and what prizes don't have.
struct CombinedUserPrize {
    Ref<const UserPrize> Prize;
    double Antigen = 0;
    double GeneralEnergy = 0;
    int32_t Robberies = 0;  // more of them, for good
    Ref<const vantrel::BattleResult> BattleResult;
    List<Ref<MessageInventoryItemData>> MessageInventoryItems;
    List<Ref<const EffectInfo>> TempSkinEffects;  // what a skin brings, or what is active

    CombinedUserPrize(const Ref<const UserPrize>& prize) : Prize(prize) {}
    explicit CombinedUserPrize(const Message& message);
    CombinedUserPrize(const AchievementType& type, int32_t level);
    explicit CombinedUserPrize(const AlianceAchievementBonusInfo& info);
    explicit CombinedUserPrize(const TemporarySkin& skin);
    explicit CombinedUserPrize(const List<Ref<EffectItem>>& effects);
    explicit CombinedUserPrize(const List<Ref<LightEffectItem>>& effects);
    explicit CombinedUserPrize(const Dictionary<int32_t, int32_t>& items);
};

}
