#pragma once

#include <cstdint>

/// The features that have a short name: `user.Skills()` returns `user.Get<SkillWrapper>()`. Each entry is X(name,
/// wrapper). Their wrappers are created first, in this order, and each of them can use the previous ones. Don't add new
/// features here, because almost all files include this list. See `UserPart.h` instead.
#define VANTREL_USER_WRAPPERS(X) \
    X(Resources, ResourceWrapper) \
    X(Messages, MessageWrapper) \
    X(KnownUsers, KnownUserWrapper) \
    X(Sector, SectorWrapper) \
    X(Drawings, DrawingWrapper) \
    X(Workers, WorkerWrapper) \
    X(Stats, StatsWrapper) \
    X(GlobalEvents, GlobalEventsWrapper) \
    X(Quests, QuestWrapper) \
    X(Technologies, TechnologyWrapper) \
    X(Researchers, ResearcherWrapper) \
    X(Troops, TroopsWrapper) \
    X(Units, UnitWrapper) \
    X(Effect, EffectWrapper) \
    X(Shop, ShopWrapper) \
    X(Construction, ConstructionWrapper) \
    X(Experience, ExperienceWrapper) \
    X(Normalization, NormalizationWrapper) \
    X(Raids, RaidWrapper) \
    X(Alliance, AllianceWrapper) \
    X(Locations, LocationWrapper) \
    X(BlackMarket, BlackMarketWrapper) \
    X(Skills, SkillWrapper) \
    X(GameSettings, GameSettingsWrapper) \
    X(Notifications, NotificationWrapper) \
    X(LoyaltyProgram, LoyaltyProgramWrapper) \
    X(Vip, VipWrapper) \
    X(VipSupport, VipSupportWrapper) \
    X(Invitation, InvitationWrapper) \
    X(Gem, GemWrapper) \
    X(ChatSettings, ChatSettingsWrapper) \
    X(SessionChest, SessionChestWrapper) \
    X(Map, MapWrapper) \
    X(ExternalBuildings, ExternalBuildingsWrapper) \
    X(TroopsLevels, TroopsLevelWrapper) \
    X(Buying, BuyingWrapper) \
    X(Character, CharacterWrapper) \
    X(Inventory, InventoryWrapper) \
    X(InventoryDestroyers, InventoryDestroyerWrapper) \
    X(ResourcesConversion, ResourcesConversionWrapper) \
    X(Bluelight, BluelightWrapper) \
    X(Dragon, DragonWrapper) \
    X(Gifts, GiftsWrapper) \
    X(Clan, ClanWrapper) \
    X(Occupation, OccupationWrapper) \
    X(Treasure, TreasureWrapper) \
    X(Promotions, UserPromotionWrapper) \
    X(Achievements, AchievementsWrapper) \
    X(CurrentUser, VisitedUserWrapper) \
    X(Hospital, HospitalWrapper) \
    X(Wisdom, WisdomWrapper) \
    X(PeriodicQuests, PeriodicQuestWrapper) \
    X(Billing, BillingWrapper) \
    X(DefenseCenter, DefenseCenterWrapper) \
    X(Cyborgs, CyborgsWrapper) \
    X(Trading, TradingWrapper) \
    X(DailyReward, DailyRewardWrapper) \
    X(Generals, GeneralsWrapper) \
    X(ClanPurchase, ClanPurchaseWrapper) \
    X(Contacts, UserContactWrapper) \
    X(FutureCity, FutureCityWrapper) \
    X(Subscriptions, SubscriptionWrapper)

namespace vantrel {

#define X(Name, Wrapper) class Wrapper;
VANTREL_USER_WRAPPERS(X)
#undef X

/// The index of the wrapper in `UserWrapper`. It is -1 until the first player has signed in.
template <class Wrapper>
inline int32_t UserPartIndex = -1;

}
