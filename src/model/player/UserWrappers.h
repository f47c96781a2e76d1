#pragma once

#include <cstdint>

/// The features that have a short name: `user.Skills()` returns `user.Get<SkillWrapper>()`. Each entry is X(name,
/// wrapper, class that a `UserReadGuard` returns). Their wrappers are created first, in this order, and each of them
/// can use the previous ones. Don't add new features here, because almost all files include this list. See `UserPart.h`
/// instead.
#define VANTREL_USER_WRAPPERS(X) \
    X(Resources, ResourceWrapper, ResourceWrapperReadOnly) \
    X(Messages, MessageWrapper, MessageWrapperReadonly) \
    X(KnownUsers, KnownUserWrapper, KnownUserWrapperReadOnly) \
    X(Sector, SectorWrapper, SectorWrapperReadOnly) \
    X(Drawings, DrawingWrapper, DrawingWrapperReadOnly) \
    X(Workers, WorkerWrapper, WorkerWrapperReadOnly) \
    X(Stats, StatsWrapper, StatsWrapperReadOnly) \
    X(GlobalEvents, GlobalEventsWrapper, GlobalEventsWrapperReadOnly) \
    X(Quests, QuestWrapper, QuestWrapperReadOnly) \
    X(Technologies, TechnologyWrapper, TechnologyWrapperReadOnly) \
    X(Researchers, ResearcherWrapper, ResearcherWrapperReadOnly) \
    X(Troops, TroopsWrapper, TroopsWrapperReadOnly) \
    X(Units, UnitWrapper, UnitWrapperReadOnly) \
    X(Effect, EffectWrapper, EffectWrapperReadonly) \
    X(Shop, ShopWrapper, ShopWrapperReadOnly) \
    X(Construction, ConstructionWrapper, ConstructionWrapperReadOnly) \
    X(Experience, ExperienceWrapper, ExperienceWrapperReadOnly) \
    X(Normalization, NormalizationWrapper, NormalizationWrapperReadOnly) \
    X(Raids, RaidWrapper, RaidWrapperReadOnly) \
    X(Alliance, AllianceWrapper, AllianceWrapperReadOnly) \
    X(Locations, LocationWrapper, LocationWrapperReadOnly) \
    X(BlackMarket, BlackMarketWrapper, BlackMarketWrapperReadOnly) \
    X(Skills, SkillWrapper, SkillWrapperReadOnly) \
    X(GameSettings, GameSettingsWrapper, GameSettingsWrapperReadOnly) \
    X(Notifications, NotificationWrapper, NotificationWrapperReadOnly) \
    X(LoyalityProgram, LoyalityProgramWrapper, LoyalityProgramWrapperReadOnly) \
    X(Vip, VipWrapper, VipWrapperReadOnly) \
    X(VipSupport, VipSupportWrapper, VipSupportWrapperReadOnly) \
    X(Invitation, InvitationWrapper, InvitationWrapperReadOnly) \
    X(Gem, GemWrapper, GemWrapperReadOnly) \
    X(ChatSettings, ChatSettingsWrapper, ChatSettingsWrapperReadOnly) \
    X(SessionChest, SessionChestWrapper, SessionChestWrapperReadOnly) \
    X(Map, MapWrapper, MapWrapperReadOnly) \
    X(ExternalBuildings, ExternalBuildingsWrapper, ExternalBuildingsWrapperReadOnly) \
    X(TroopsLevels, TroopsLevelWrapper, TroopsLevelWrapperReadOnly) \
    X(Buying, BuyingWrapper, BuyingWrapper) \
    X(Character, CharacterWrapper, CharacterWrapperReadOnly) \
    X(Inventory, InventoryWrapper, InventoryWrapperReadOnly) \
    X(InventoryDestroyers, InventoryDestroyerWrapper, InventoryDestroyerWrapperReadOnly) \
    X(ResourcesConversion, ResourcesConversionWrapper, ResourcesConversionWrapperReadOnly) \
    X(Bluelight, BluelightWrapper, BluelightWrapperReadOnly) \
    X(Dragon, DragonWrapper, DragonWrapperReadOnly) \
    X(Gifts, GiftsWrapper, GiftsWrapperReadOnly) \
    X(Clan, ClanWrapper, ClanWrapperReadOnly) \
    X(Occupation, OccupationWrapper, OccupationWrapperReadOnly) \
    X(Treasure, TreasureWrapper, TreasureWrapperReadOnly) \
    X(Promotions, UserPromotionWrapper, UserPromotionWrapperReadOnly) \
    X(Achievements, AchievementsWrapper, AchievementsWrapperReadOnly) \
    X(CurrentUser, VisitedUserWrapper, VisitedUserWrapperReadOnly) \
    X(Resurrection, ResurrectionWrapper, ResurrectionWrapperReadOnly) \
    X(Wisdom, WisdomWrapper, WisdomWrapperReadOnly) \
    X(PeriodicQuests, PeriodicQuestWrapper, PeriodicQuestWrapperReadOnly) \
    X(Billing, BillingWrapper, BillingWrapperReadonly) \
    X(DefenseCenter, DefenseCenterWrapper, DefenseCenterWrapperReadOnly) \
    X(Cyborgs, CyborgsWrapper, CyborgsWrapperReadOnly) \
    X(Trading, TradingWrapper, TradingWrapperReadOnly) \
    X(DailyReward, DailyRewardWrapper, DailyRewardWrapperReadonly) \
    X(Generals, GeneralsWrapper, GeneralsWrapperReadOnly) \
    X(ClanPurchase, ClanPurchaseWrapper, ClanPurchaseWrapperReadonly) \
    X(Contacts, UserContactWrapper, UserContactWrapperReadOnly) \
    X(FutureCity, FutureCityWrapper, FutureCityWrapperReadOnly) \
    X(Subscriptions, SubscriptionWrapper, SubscriptionWrapperReadOnly)

namespace vantrel {

#define X(Name, Wrapper, Queries) \
    class Wrapper;                \
    class Queries;
VANTREL_USER_WRAPPERS(X)
#undef X

/// The index of the wrapper in `UserWrapper`. It is -1 until the first player has signed in.
template <class Wrapper>
inline int32_t UserPartIndex = -1;

}
