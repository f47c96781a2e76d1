#pragma once

#include "base/List.h"
#include "screens/rewards/TrophyItemData.h"

namespace vantrel {

class AchievementType;
class AllianceAchievementBonusInfo;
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

/// An icon of a reward that the player can select. `SelectableId` identifies the reward, so all icons of the same
/// reward have the same id. In the quest's data, this id is called `BonusesId`.
class SelectableTrophyData : public Object {
public:
    Ref<TrophyItemData> InnerTrophyData;
    int32_t SelectableId = 0;
};

/// A group of rewards of which the player selects one. If the group has only one reward, the player always gets it.
class SelectableTrophyItemsHolder : public Object {
public:
    List<Ref<SelectableTrophyData>> States = List<Ref<SelectableTrophyData>>::New();

    /// Adds the icons of a reward. All of them get the id of the reward, so that the player selects them together.
    void Add(const List<Ref<TrophyItemData>>& trophies, int32_t rewardId);
};

/// Creates the icons for any kind of reward. If the reward is null, the list of icons is empty. A context fills its
/// list like this:
///
///     Child<ContextList<TrophyItemContext>> Rewards;
///     Rewards->Set(TrophyDataFactory::Get(user, quest->Bonuses, {.ValueFormatRequired = true}));
///
/// The template of the context shows the icons with this line:
///
///     - {from: Rewards/Trophies, name: Rewards, ContextListBinding: {Path: Rewards}}
class TrophyDataFactory {
public:
    using Trophies = List<Ref<TrophyItemData>>;

    static Trophies Get(const UserReadGuard& user, const Ref<const UserPrize>& prize,
                        const TrophyConfiguration& configuration = {});
    /// Returns the icons for the loot of a battle. `message` must contain a battle result.
    static Trophies Get(const UserReadGuard& user, const Ref<const Message>& message,
                        const TrophyConfiguration& configuration = {});
    /// Returns the icons for a level of an achievement. The first level is 0.
    static Trophies Get(const UserReadGuard& user, const Ref<const AchievementType>& type, int32_t level,
                        const TrophyConfiguration& configuration = {});
    static Trophies Get(const UserReadGuard& user, const Ref<const AllianceAchievementBonusInfo>& info,
                        const TrophyConfiguration& configuration = {});
    /// Returns the icons for the benefits of the skin.
    static Trophies Get(const UserReadGuard& user, const Ref<const TemporarySkin>& skin,
                        const TrophyConfiguration& configuration = {});
    static Trophies Get(const UserReadGuard& user, const List<Ref<EffectItem>>& effects,
                        const TrophyConfiguration& configuration = {});
    static Trophies Get(const UserReadGuard& user, const List<Ref<LightEffectItem>>& effects,
                        const TrophyConfiguration& configuration = {});
    /// Returns the icons for items of the black market. `items` contains the number of each item by its id.
    static Trophies Get(const UserReadGuard& user, const Dictionary<int32_t, int32_t>& items,
                        const TrophyConfiguration& configuration = {});

    /// Creates the icons for a combined reward. All overloads of `Get` call this function.
    static Trophies Make(const UserReadGuard& user, const CombinedUserPrize& prize,
                         const TrophyConfiguration& configuration);

    // The following functions return a single icon. They also work for things that are never part of a reward.

    static Ref<TrophyItemData> GetIcon(const UserReadGuard& user, const BlackMarketItem& item);
    static Ref<TrophyItemData> GetIcon(const UserReadGuard& user, const Ref<EffectItem>& effect);
    struct Power {
        double Attack;  // for scouts, the strength of their reconnaissance
        double Defence;
    };
    /// Returns the power of a single unit. Some units, the strategists, strengthen other troops. Their power includes
    /// the greatest bonus that they can give.
    static Power GetPower(const UserReadGuard& user, const SceneObjectType& troops);
    /// Returns the strength of an active effect, for example "+25%". Returns "" if it has no strength.
    static String GetStrength(const EffectItem& effect);

    // The following functions are for a `ContextList<SelectableTrophyItemGroupContext>`.

    /// Returns the rewards that the player always gets, and then one group of options for each choice that the player
    /// has to make. Returns null if there is no quest.
    static List<Ref<SelectableTrophyItemsHolder>> GetSelectable(const UserReadGuard& user,
                                                                const Ref<const QuestState>& questState,
                                                                const TrophyConfiguration& configuration = {});
    static List<Ref<SelectableTrophyItemsHolder>> GetSelectable(const UserReadGuard& user,
                                                                const Ref<const UnitedPrize>& prize,
                                                                const TrophyConfiguration& configuration = {});
};

}
