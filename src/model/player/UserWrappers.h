#pragma once

/// The feature wrappers of a player's state, in the order in which they are built; one may read those before it.
/// X(property of the guards, field of `UserWrapper`, editable type, read-only type)
#define VANTREL_USER_WRAPPERS(X) \
    X(Resources, Resources, ResourceWrapper, ResourceWrapperReadOnly) \
    X(Messages, Messages, MessageWrapper, MessageWrapperReadonly) \
    X(KnownUsers, KnownUsers, KnownUserWrapper, KnownUserWrapperReadOnly) \
    X(Sector, Sector, SectorWrapper, SectorWrapperReadOnly) \
    X(Drawings, Drawings, DrawingWrapper, DrawingWrapperReadOnly) \
    X(Workers, Workers, WorkerWrapper, WorkerWrapperReadOnly) \
    X(Stats, Stats, StatsWrapper, StatsWrapperReadOnly) \
    X(GlobalEvents, GlobalEvents, GlobalEventsWrapper, GlobalEventsWrapperReadOnly) \
    X(Quests, Quests, QuestWrapper, QuestWrapperReadOnly) \
    X(Technologies, Technologies, TechnologyWrapper, TechnologyWrapperReadOnly) \
    X(Researchers, Researchers, ResearcherWrapper, ResearcherWrapperReadOnly) \
    X(Troops, Troops, TroopsWrapper, TroopsWrapperReadOnly) \
    X(Units, Units, UnitWrapper, UnitWrapperReadOnly) \
    X(Effect, Effect, EffectWrapper, EffectWrapperReadonly) \
    X(Shop, Shop, ShopWrapper, ShopWrapperReadOnly) \
    X(Construction, Construction, ConstructionWrapper, ConstructionWrapperReadOnly) \
    X(Experience, Experience, ExperienceWrapper, ExperienceWrapperReadOnly) \
    X(Normalization, Normalization, NormalizationWrapper, NormalizationWrapperReadOnly) \
    X(Raids, Raid, RaidWrapper, RaidWrapperReadOnly) \
    X(Alliance, Alliance, AllianceWrapper, AllianceWrapperReadOnly) \
    X(Locations, Locations, LocationWrapper, LocationWrapperReadOnly) \
    X(BlackMarket, BlackMarket, BlackMarketWrapper, BlackMarketWrapperReadOnly) \
    X(Skills, Skills, SkillWrapper, SkillWrapperReadOnly) \
    X(GameSettings, GameSettings, GameSettingsWrapper, GameSettingsWrapperReadOnly) \
    X(Notifications, Notifications, NotificationWrapper, NotificationWrapperReadOnly) \
    X(LoyalityProgram, LoyalityProgram, LoyalityProgramWrapper, LoyalityProgramWrapperReadOnly) \
    X(Vip, Vip, VipWrapper, VipWrapperReadOnly) \
    X(VipSupport, VipSupport, VipSupportWrapper, VipSupportWrapperReadOnly) \
    X(Invitation, Invitation, InvitationWrapper, InvitationWrapperReadOnly) \
    X(Gem, Gem, GemWrapper, GemWrapperReadOnly) \
    X(ChatSettings, ChatSettings, ChatSettingsWrapper, ChatSettingsWrapperReadOnly) \
    X(SessionChest, SessionChest, SessionChestWrapper, SessionChestWrapperReadOnly) \
    X(Map, Map, MapWrapper, MapWrapperReadOnly) \
    X(ExternalBuildings, ExternalBuildings, ExternalBuildingsWrapper, ExternalBuildingsWrapperReadOnly) \
    X(TroopsLevels, TroopsLevels, TroopsLevelWrapper, TroopsLevelWrapperReadOnly) \
    X(Buying, Buying, BuyingWrapper, BuyingWrapper) \
    X(Character, Character, CharacterWrapper, CharacterWrapperReadOnly) \
    X(Inventory, Inventory, InventoryWrapper, InventoryWrapperReadOnly) \
    X(InventoryDestroyers, InventoryDestroyers, InventoryDestroyerWrapper, InventoryDestroyerWrapperReadOnly) \
    X(ResourcesConversion, ResourcesConversion, ResourcesConversionWrapper, ResourcesConversionWrapperReadOnly) \
    X(Bluelight, Bluelight, BluelightWrapper, BluelightWrapperReadOnly) \
    X(Dragon, Dragon, DragonWrapper, DragonWrapperReadOnly) \
    X(Gifts, Gifts, GiftsWrapper, GiftsWrapperReadOnly) \
    X(Clan, Clan, ClanWrapper, ClanWrapperReadOnly) \
    X(Occupation, Occupation, OccupationWrapper, OccupationWrapperReadOnly) \
    X(Treasure, Treasure, TreasureWrapper, TreasureWrapperReadOnly) \
    X(Promotions, Promotions, UserPromotionWrapper, UserPromotionWrapperReadOnly) \
    X(Achievements, Achievements, AchievementsWrapper, AchievementsWrapperReadOnly) \
    X(CurrentUser, CurrentUser, VisitedUserWrapper, VisitedUserWrapperReadOnly) \
    X(Resurrection, Resurrection, ResurrectionWrapper, ResurrectionWrapperReadOnly) \
    X(Wisdom, Wisdom, WisdomWrapper, WisdomWrapperReadOnly) \
    X(PeriodicQuests, PeriodicQuests, PeriodicQuestWrapper, PeriodicQuestWrapperReadOnly) \
    X(Billing, Billing, BillingWrapper, BillingWrapperReadonly) \
    X(DefenseCenter, DefenseCenter, DefenseCenterWrapper, DefenseCenterWrapperReadOnly) \
    X(Cyborgs, Cyborgs, CyborgsWrapper, CyborgsWrapperReadOnly) \
    X(Trading, Trading, TradingWrapper, TradingWrapperReadOnly) \
    X(DailyReward, DailyReward, DailyRewardWrapper, DailyRewardWrapperReadonly) \
    X(Generals, Generals, GeneralsWrapper, GeneralsWrapperReadOnly) \
    X(ClanPurchase, ClanPurchase, ClanPurchaseWrapper, ClanPurchaseWrapperReadonly) \
    X(Contacts, Contacts, UserContactWrapper, UserContactWrapperReadOnly) \
    X(FutureCity, FutureCity, FutureCityWrapper, FutureCityWrapperReadOnly) \
    X(Subscriptions, Subscriptions, SubscriptionWrapper, SubscriptionWrapperReadOnly)
