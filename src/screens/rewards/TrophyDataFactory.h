#pragma once

#include "base/List.h"
#include "screens/rewards/TrophyItemData.h"

namespace vantrel {

class AchievementType;
class AlianceAchievementBonusInfo;
class BlackMarketItem;
class EffectItem;
class LightEffectItem;
class Message;
class QuestState;
class SceneObjectType;
class UnitedPrize;
class UserPrize;
class UserReadGuard;
struct CombinedUserPrize;

/// One reward that may be chosen, with its prize's `BonusesId`.
class SelectableTrophyData : public Object {
public:
    Ref<TrophyItemData> InnerTrophyData;
    int32_t SelectableId = 0;
};

/// What there is to choose from; a single one comes anyway.
class SelectableTrophyItemsHolder : public Object {
public:
    List<Ref<SelectableTrophyData>> States = List<Ref<SelectableTrophyData>>::New();
};

/// Makes the icons of any reward, in the order in which all screens show them:
///
///     Child<ContextList<TrophyItemContext>> Rewards;
///     Rewards->Set(TrophyDataFactory::Get(user, quest->Bonuses, {.ValueFormatRequired = true}));
///
///     - {from: Rewards/Trophies, name: Rewards, ContextListBinding: {Path: Rewards}}
///
/// An absent reward has none.
class TrophyDataFactory {
public:
    using Trophies = List<Ref<TrophyItemData>>;

    static Trophies Get(const UserReadGuard& user, const Ref<const UserPrize>& prize,
                        const TrophyConfiguration& configuration = {});
    /// The spoils of a battle: its body has a result.
    static Trophies Get(const UserReadGuard& user, const Ref<const Message>& message,
                        const TrophyConfiguration& configuration = {});
    /// Levels count from 0.
    static Trophies Get(const UserReadGuard& user, const Ref<const AchievementType>& type, int32_t level,
                        const TrophyConfiguration& configuration = {});
    static Trophies Get(const UserReadGuard& user, const Ref<const AlianceAchievementBonusInfo>& info,
                        const TrophyConfiguration& configuration = {});
    /// What the skin brings.
    static Trophies Get(const UserReadGuard& user, const Ref<const TemporarySkin>& skin,
                        const TrophyConfiguration& configuration = {});
    static Trophies Get(const UserReadGuard& user, const List<Ref<EffectItem>>& effects,
                        const TrophyConfiguration& configuration = {});
    static Trophies Get(const UserReadGuard& user, const List<Ref<LightEffectItem>>& effects,
                        const TrophyConfiguration& configuration = {});
    /// Counts by the ids of black-market items.
    static Trophies Get(const UserReadGuard& user, const Dictionary<int32_t, int32_t>& items,
                        const TrophyConfiguration& configuration = {});

    /// Of any of these.
    static Trophies Make(const UserReadGuard& user, const CombinedUserPrize& prize,
                         const TrophyConfiguration& configuration);

    // A single icon, also of what is never a reward.

    static Ref<TrophyItemData> GetIcon(const UserReadGuard& user, const BlackMarketItem& item);
    static Ref<TrophyItemData> GetIcon(const UserReadGuard& user, const Ref<EffectItem>& effect);
    struct Power {
        double Attack;  // scouts are as good at reconnaissance
        double Defence;
    };
    /// Of one of them, with all that strategists can add to others.
    static Power GetPower(const UserReadGuard& user, const SceneObjectType& troops);
    /// Of one that runs: "+25%", or "" for what is just there while it lasts.
    static String GetStrength(const EffectItem& effect);

    // For a `ContextList<SelectableTrophyItemGroupContext>`.

    /// What comes anyway, then a choice for each slot of the quest.
    static List<Ref<SelectableTrophyItemsHolder>> GetSelectable(const UserReadGuard& user,
                                                                const Ref<const QuestState>& questState,
                                                                const TrophyConfiguration& configuration = {});
    static List<Ref<SelectableTrophyItemsHolder>> GetSelectable(const UserReadGuard& user,
                                                                const Ref<const UnitedPrize>& prize,
                                                                const TrophyConfiguration& configuration = {});
};

}
