#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "model/messages/UserContactWrapper.h"

/// \file
/// What the screens of single features are opened with.

namespace vantrel {

class FormNavigationState;
enum class AllianceHelpRequestTypeId : int32_t;
enum class ExternalBuildingTypeId : int32_t;

VANTREL_ENUM(DefenseCenterTab, int32_t, BuildingInfo = 0, BaseStats = 1, DefBonuses = 2, Traps = 3, Queues = 4)

/// `FormType::DefenseCenterForm`
class DefenseCenterState : public Object {
public:
    DefenseCenterTab TabToOpen;
    explicit DefenseCenterState(DefenseCenterTab tab = DefenseCenterTab::BaseStats) : TabToOpen(tab) {}
};

VANTREL_ENUM(GemsTab, int32_t, Info = 0, Activation = 1, Crafting = 2)

/// `FormType::GemsForm`
class GemsFormState : public Object {
public:
    GemsTab TabToOpen;
    explicit GemsFormState(GemsTab tab = GemsTab::Info) : TabToOpen(tab) {}
};

/// Of `FormType::DragonInfoForm`, which is opened on a tab.
VANTREL_ENUM(DragonTab, int32_t, Info = 0, Battle = 1, AbilitiesTree = 2)

/// `FormType::DragonAbilityInfoForm`
class DragonAbilityInfoState : public Object {
public:
    int32_t TypeId;
    /// Where a finished research leads; otherwise out of the screens.
    bool OpenPreviousAfterResearch;
    explicit DragonAbilityInfoState(int32_t typeId, bool openPreviousAfterResearch = false)
        : TypeId(typeId), OpenPreviousAfterResearch(openPreviousAfterResearch) {}
};

VANTREL_ENUM(GeneralsCenterTab, int32_t, Collection = 0, Craft = 1, Summon = 2, Dislocations = 3, Monsters = 4)
/// What a tab of the generals centre shows first.
VANTREL_ENUM(GeneralCenterCategory, int32_t, Info = 0, Skill = 1, Awake = 2, Craft = 3, Scrolls = 4, Dislocation = 5,
             Monster = 6)

/// `FormType::GeneralsCenterForm`
class GeneralsCenterState : public Object {
public:
    GeneralsCenterTab TabToOpen = GeneralsCenterTab::Collection;
    GeneralCenterCategory Category = GeneralCenterCategory::Info;

    GeneralsCenterState() = default;
    /// On the tab that has it.
    explicit GeneralsCenterState(GeneralCenterCategory category);
    GeneralsCenterState(GeneralsCenterTab tab, GeneralCenterCategory category) : TabToOpen(tab), Category(category) {}
};

VANTREL_ENUM(ExternalBuildingTab, int32_t, Info = 0, Garrison = 1, Production = 2)

/// `FormType::ExternalBuildingForm`: what stands on a slot, or a type, of which the player can have one.
class ExternalBuildingFormState : public Object {
public:
    std::optional<int32_t> SlotId;
    ExternalBuildingTypeId BuildingType{};
    /// Changes with the player's choice.
    ExternalBuildingTab TabToOpen;
    explicit ExternalBuildingFormState(int32_t slotId, ExternalBuildingTab tab = ExternalBuildingTab::Info)
        : SlotId(slotId), TabToOpen(tab) {}
    explicit ExternalBuildingFormState(ExternalBuildingTypeId type)
        : BuildingType(type), TabToOpen(ExternalBuildingTab::Info) {}
};

/// `FormType::ExternalBuildingLevelsInfoForm`: all levels, of which the player has reached one, or 0 for none.
class ExternalBuildingLevelsInfoState : public Object {
public:
    ExternalBuildingTypeId Type;
    int32_t Level;
    ExternalBuildingLevelsInfoState(ExternalBuildingTypeId type, int32_t level) : Type(type), Level(level) {}
};

/// `FormType::DragonAbilitiesSelectForm`
class DragonAbilitiesSelectState : public Object {
public:
    /// What the player tapped before doesn't count.
    bool ResetSelection;
    explicit DragonAbilitiesSelectState(bool resetSelection = true) : ResetSelection(resetSelection) {}
};

/// What the popup about teleports tells.
VANTREL_ENUM(TeleportInfoType, int32_t, ItemInfo = 0, RandomTeleportResultInfo = 1, DirectTeleportResultInfo = 2,
             RandomTeleportTimeLimit = 3, DirectedTeleportTimeLimit = 4, AllianceCityTeleport = 5)

/// `PopupType::TeleportationUnavailablePopup`
class TeleportationUnavailableState : public Object {
public:
    TeleportInfoType InfoType;
    /// Teleports, once the player has the item that it takes.
    Action<> OnUseTeleport;
    /// To wherever there is a place, which takes another item.
    bool IsRandom;
    explicit TeleportationUnavailableState(TeleportInfoType type, Action<> useTeleport = nullptr, bool isRandom = false)
        : InfoType(type), OnUseTeleport(std::move(useTeleport)), IsRandom(isRandom) {}
};

VANTREL_ENUM(ViralityTab, int32_t, BuildingInfo = 0, ViralityInfo = 1, InvitedFriends = 2, Gifts = 3)

/// `FormType::ViralityForm`
class ViralityState : public Object {
public:
    ViralityTab TabToOpen;
    explicit ViralityState(ViralityTab tab = ViralityTab::BuildingInfo) : TabToOpen(tab) {}
};

VANTREL_ENUM(PvpContactsTab, int32_t, Pvp = 0, ResourcesCashes = 1, Notes = 2, Contacts = 3)

/// `FormType::PvpContactsForm`
class PvpContactsState : public Object {
public:
    PvpContactsTab TabToOpen;
    /// The notes of one group, with a contact chosen.
    std::optional<UserContactGroupId> GroupToOpen;
    std::optional<ContactId> ContactToSelect;
    /// The player looks for somebody whom his alliance is to attack.
    bool NeedRequestAttack = false;
    /// He looks for somebody to write to.
    bool IsForLetter = false;

    explicit PvpContactsState(PvpContactsTab tab = PvpContactsTab::Pvp) : TabToOpen(tab) {}
    PvpContactsState(UserContactGroupId group, std::optional<ContactId> contact)
        : TabToOpen(PvpContactsTab::Notes), GroupToOpen(group), ContactToSelect(contact) {}
};

VANTREL_ENUM(MailTab, int32_t, Mail = 0, VantrelReports = 1, SocialReports = 2, ScientificReports = 3, News = 4)

/// `FormType::MailForm`
class MailState : public Object {
public:
    MailTab TabToOpen;
    bool IsGeneralsReport;
    explicit MailState(MailTab tab = MailTab::Mail, bool isGeneralsReport = false)
        : TabToOpen(tab), IsGeneralsReport(isGeneralsReport) {}
};

/// Of `FormType::EmbassyForm`, which is opened on a tab.
VANTREL_ENUM(EmbassyTab, int32_t, BuildingInfo = 0, AllianceInfo = 1, CreateAlliance = 2, Alliances = 3, Requests = 4,
             ConstructionRequests = 5, JointAttacks = 6)

/// Leads to where the alliance's requests for help of one kind stand.
class EmbassyNavigation {
public:
    static Ref<FormNavigationState> ForRequests(AllianceHelpRequestTypeId type);
    /// Whether they are for constructions and research.
    static bool IsDevelopmentRequest(AllianceHelpRequestTypeId type);
    /// The tab among the other requests.
    static int32_t GetAllianceHelpRequestTab(AllianceHelpRequestTypeId type);
};

}
