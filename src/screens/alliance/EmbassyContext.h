#pragma once

#include "screens/alliance/AllianceInfoContexts.h"
#include "screens/alliance/AllianceListContexts.h"
#include "screens/alliance/HelpRequestContexts.h"
#include "screens/alliance/JointAttacksTabContext.h"
#include "screens/buildings/BuildingInfoContext.h"

namespace vantrel {

class AllianceEmblemData;

/// A background, a colour or a symbol that the player can choose for an emblem.
class AllianceEmblemPartContext : public Context {
    VANTREL_OBJECT(AllianceEmblemPartContext)
public:
    struct Params {
        int32_t PartId = 0;
        /// The colour in which the part is shown.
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

/// The tab where the player creates an alliance.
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

    /// Ids of the parts that an emblem can have.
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

/// The screen of the embassy. It shows the building, the player's alliance and alliances to join.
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
    /// The tabs of the screen. The enum `EmbassyTab` lists them.
    Child<TabsContext> Tabs;
    BoolProperty HasAnAlliance, AllianceHelpEnabled, ShowSettings, JointAttackAvailable;
    /// True if the embassy can't be upgraded now, for example because the player's level is too low. In this case,
    /// `EmbassyLockedInfo` names the player level that the upgrade requires.
    BoolProperty EmbassyLocked;
    StringProperty EmbassyLockedInfo;

    EmbassyContext();
    void OpenSettings();
    /// Opens the chat room of the alliance.
    void OpenChat();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ChooseTabs(const UserReadGuard& user);
    void OnTabChanged();

    Ref<vantrel::TabNavigation> _fulfilledNavigation;  // the last request for tabs, which was already fulfilled
    std::optional<bool> _hadAlliance;    // at the last refresh
    const Action<> _onTabChanged{this, &EmbassyContext::OnTabChanged};
};

}
