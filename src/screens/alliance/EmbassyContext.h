#pragma once

#include "screens/alliance/AllianceInfoContexts.h"
#include "screens/alliance/AllianceListContexts.h"
#include "screens/alliance/HelpRequestContexts.h"
#include "screens/alliance/JointAttacksTabContext.h"
#include "screens/buildings/BuildingInfoContext.h"

namespace vantrel {

class AllianceEmblemData;

/// A background, colour or picture that an emblem can have.
class AllianceEmblemPartContext : public SimpleContext {
    VANTREL_OBJECT(AllianceEmblemPartContext)
public:
    struct Params {
        int32_t PartId = 0;
        /// In which it is shown.
        int32_t ColorIndex = 0;
        bool IsSelected = false;
        Action<int32_t> OnSelected;
    };
    IntProperty PartId, ColorIndex;
    BoolProperty IsSelected;

    void Set(const Params& params);
    void OnClickSelect() { _onSelected(PartId); }

private:
    Action<int32_t> _onSelected;
};

/// Founds an alliance.
class CreateAllianceContext : public RefreshableContext {
    VANTREL_OBJECT(CreateAllianceContext)
public:
    StringProperty RequiredLevel;
    LongProperty Cost;
    BoolProperty IsEnoughLevel;
    StringProperty AllianceName{""}, AllianceAbb{""};
    Child<AllianceEmblemContext> Emblem;
    Child<ContextList<AllianceEmblemPartContext>> Colors, Backgrounds, Logos;

    void OnCreateAllianceClick();

    /// Parts of emblems, by their ids.
    struct EmblemChoices {
        List<int32_t> Backgrounds, Colors, Logos;
    };
    void OfferEmblems(const EmblemChoices& choices);

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void Select(int32_t AllianceEmblemData::* part, int32_t id);
    void ShowEmblem();

    Ref<AllianceEmblemData> _emblem;
    EmblemChoices _choices;
};

/// All about alliances: the building, the player's own alliance, and the ways to one.
class EmbassyContext : public FormContextBase {
    VANTREL_OBJECT(EmbassyContext)
public:
    Child<BuildingInfoTabContext> BuildingInfo;
    Child<AllianceInfoControlContext> AllianceInfo;
    Child<CreateAllianceContext> CreateAlliance;
    Child<AlliancesTabContext> Alliances;
    Child<AllianceHelpRequestsContext> Requests;
    Child<DevelopmentHelpRequestTabContext> ConstructionRequests;
    Child<AllianceJointAttacksTabContext> JointAttacks;
    IntProperty RequestsCount, ConstructionHelpRequestsCount, JointAttacksCount, UnreadMessagesCount;
    /// By `EmbassyTab`.
    Child<TabsContext> Tabs;
    BoolProperty HasAnAlliance, AllianceHelpEnabled, ShowSettings, JointAttackAvailable;
    /// The building waits for a level of the player's.
    BoolProperty EmbassyLocked;
    StringProperty EmbassyLockedInfo;

    EmbassyContext();
    void OpenSettings();
    /// In the alliance's room.
    void OpenChat();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ChooseTabs(const UserReadGuard& user);
    void OnTabChanged();

    Ref<vantrel::TabNavigation> _shown;
    std::optional<bool> _hadAlliance;
    const Action<> _onTabChanged{this, &EmbassyContext::OnTabChanged};
};

}
