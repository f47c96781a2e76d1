#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "model/messages/UserContactWrapper.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for opening the screens of several features.

namespace vantrel {

class FormNavigationState;
enum class AllianceHelpRequestTypeId : int32_t;
enum class ExternalBuildingTypeId : int32_t;

VANTREL_ENUM(DefenseCenterTab, int32_t, BuildingInfo = 0, BaseStats = 1, DefBonuses = 2, Traps = 3, Queues = 4)

/// Opens the screen that shows everything that defends the base.
class DefenseCenterState : public StateFor<FormType::DefenseCenterForm> {
public:
    DefenseCenterTab TabToOpen;
    explicit DefenseCenterState(DefenseCenterTab tab = DefenseCenterTab::BaseStats) : TabToOpen(tab) {}
};

VANTREL_ENUM(GemsTab, int32_t, Info = 0, Activation = 1, Crafting = 2)

/// Opens the screen of the gem lab.
class GemsFormState : public StateFor<FormType::GemsForm> {
public:
    GemsTab TabToOpen;
    explicit GemsFormState(GemsTab tab = GemsTab::Info) : TabToOpen(tab) {}
};

/// Tabs of `FormType::DragonInfoForm`.
VANTREL_ENUM(DragonTab, int32_t, Info = 0, Battle = 1, AbilitiesTree = 2)

/// Opens the screen of one of the dragon's abilities.
class DragonAbilityInfoState : public StateFor<FormType::DragonAbilityInfoForm> {
public:
    int32_t TypeId;
    /// If true, the player returns to the previous screen when the research has finished. If false, all screens close.
    bool OpenPreviousAfterResearch;
    explicit DragonAbilityInfoState(int32_t typeId, bool openPreviousAfterResearch = false)
        : TypeId(typeId), OpenPreviousAfterResearch(openPreviousAfterResearch) {}
};

VANTREL_ENUM(GeneralsCenterTab, int32_t, Collection = 0, Craft = 1, Summon = 2, Dislocations = 3, Monsters = 4)
/// The pages of the generals' centre. Its tab `Collection` contains three pages: `Info`, `Skill` and `Awake`. Each of
/// the other pages fills a whole tab. For example, the page `Scrolls` is the tab `Summon`.
VANTREL_ENUM(GeneralCenterCategory, int32_t, Info = 0, Skill = 1, Awake = 2, Craft = 3, Scrolls = 4, Dislocation = 5,
             Monster = 6)

/// Opens the screen where the player manages the generals.
class GeneralsCenterState : public StateFor<FormType::GeneralsCenterForm> {
public:
    GeneralsCenterTab TabToOpen = GeneralsCenterTab::Collection;
    GeneralCenterCategory Category = GeneralCenterCategory::Info;

    GeneralsCenterState() = default;
    /// Opens this page, and selects the tab that contains it.
    explicit GeneralsCenterState(GeneralCenterCategory category);
    GeneralsCenterState(GeneralsCenterTab tab, GeneralCenterCategory category) : TabToOpen(tab), Category(category) {}
};

VANTREL_ENUM(ExternalBuildingTab, int32_t, Info = 0, Garrison = 1, Production = 2)

/// Opens the screen that shows an outpost. Either `SlotId` or `BuildingType` selects the outpost. An outpost that isn't
/// built yet has no slot, so it needs `BuildingType`.
class ExternalBuildingFormState : public StateFor<FormType::ExternalBuildingForm> {
public:
    std::optional<int32_t> SlotId;
    ExternalBuildingTypeId BuildingType{};
    /// The open tab. The screen updates this field, so that the tab is still open when the player returns.
    ExternalBuildingTab TabToOpen;
    explicit ExternalBuildingFormState(int32_t slotId, ExternalBuildingTab tab = ExternalBuildingTab::Info)
        : SlotId(slotId), TabToOpen(tab) {}
    explicit ExternalBuildingFormState(ExternalBuildingTypeId type, ExternalBuildingTab tab = ExternalBuildingTab::Info)
        : BuildingType(type), TabToOpen(tab) {}
};

/// Opens the screen that lists the bonuses of all levels of an outpost.
class ExternalBuildingLevelsInfoState : public StateFor<FormType::ExternalBuildingLevelsInfoForm> {
public:
    ExternalBuildingTypeId Type;
    explicit ExternalBuildingLevelsInfoState(ExternalBuildingTypeId type) : Type(type) {}
};

/// Opens the screen where the player selects the dragon's abilities for the next activation.
class DragonAbilitiesSelectState : public StateFor<FormType::DragonAbilitiesSelectForm> {
public:
    /// If true, the next refresh of the screen marks the saved selection, and sets this field to false. Later refreshes
    /// then keep the changes that the player has made but not saved yet.
    bool ResetSelection;
    explicit DragonAbilitiesSelectState(bool resetSelection = true) : ResetSelection(resetSelection) {}
};

/// Selects what `PopupType::TeleportationUnavailablePopup` shows.
VANTREL_ENUM(TeleportInfoType, int32_t, ItemInfo = 0, RandomTeleportResultInfo = 1, DirectTeleportResultInfo = 2,
             RandomTeleportTimeLimit = 3, DirectedTeleportTimeLimit = 4, AllianceCityTeleport = 5)

/// Opens the popup about a teleport, which moves the player's base or the alliance's city to another place on the map.
/// If the player lacks the item for this, the popup sells the item. If the player must wait, it shows the remaining
/// time. It also opens when a teleport has started.
class TeleportationUnavailableState : public StateFor<PopupType::TeleportationUnavailablePopup> {
public:
    TeleportInfoType InfoType;
    /// Called after the player has bought the missing item in the popup. Continues with the teleport.
    Action<> OnUseTeleport;
    /// Selects the item that the popup sells. True for a teleport to a random place, false for a teleport to a place
    /// that the player chooses.
    bool IsRandom;
    explicit TeleportationUnavailableState(TeleportInfoType type, Action<> useTeleport = nullptr, bool isRandom = false)
        : InfoType(type), OnUseTeleport(std::move(useTeleport)), IsRandom(isRandom) {}
};

VANTREL_ENUM(ViralityTab, int32_t, BuildingInfo = 0, ViralityInfo = 1, InvitedFriends = 2, Gifts = 3)

/// Opens the screen where the player invites friends and sends them gifts.
class ViralityState : public StateFor<FormType::ViralityForm> {
public:
    ViralityTab TabToOpen;
    explicit ViralityState(ViralityTab tab = ViralityTab::BuildingInfo) : TabToOpen(tab) {}
};

VANTREL_ENUM(PvpContactsTab, int32_t, Pvp = 0, ResourceCaches = 1, Notes = 2, Contacts = 3)

/// Opens the screen where the player manages the contacts and searches for other players.
class PvpContactsState : public StateFor<FormType::PvpContactsForm> {
public:
    PvpContactsTab TabToOpen;
    /// The group of contacts that the screen shows, and the contact that it selects.
    std::optional<UserContactGroupId> GroupToOpen;
    std::optional<ContactId> ContactToSelect;
    /// True if the player is choosing a target that the alliance should attack.
    bool NeedRequestAttack = false;
    /// True if the player is choosing the receiver of a letter.
    bool IsForLetter = false;

    explicit PvpContactsState(PvpContactsTab tab = PvpContactsTab::Pvp) : TabToOpen(tab) {}
    PvpContactsState(UserContactGroupId group, std::optional<ContactId> contact)
        : TabToOpen(PvpContactsTab::Notes), GroupToOpen(group), ContactToSelect(contact) {}
};

VANTREL_ENUM(MailTab, int32_t, Mail = 0, VantrelReports = 1, SocialReports = 2, ScientificReports = 3, News = 4)

/// Opens the screen that shows the player's letters, reports and news.
class MailState : public StateFor<FormType::MailForm> {
public:
    MailTab TabToOpen;
    bool IsGeneralsReport;
    explicit MailState(MailTab tab = MailTab::Mail, bool isGeneralsReport = false)
        : TabToOpen(tab), IsGeneralsReport(isGeneralsReport) {}
};

/// Tabs of `FormType::EmbassyForm`.
VANTREL_ENUM(EmbassyTab, int32_t, BuildingInfo = 0, AllianceInfo = 1, CreateAlliance = 2, Alliances = 3, Requests = 4,
             ConstructionRequests = 5, JointAttacks = 6)

/// Finds the tab of the embassy that shows the alliance's help requests of one type.
class EmbassyNavigation {
public:
    static Ref<FormNavigationState> ForRequests(AllianceHelpRequestTypeId type);
    /// True if the requests are about constructions or research.
    static bool IsDevelopmentRequest(AllianceHelpRequestTypeId type);
    /// Returns the index of the inner tab of `EmbassyTab::Requests` that contains this type of request.
    static int32_t GetAllianceHelpRequestTab(AllianceHelpRequestTypeId type);
};

}
