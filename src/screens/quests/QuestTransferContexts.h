#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "model/player/UserRef.h"
#include "screens/quests/QuestsUtils.h"
#include "viewmodel/Context.h"

namespace vantrel {

class QuestCompletionPeriodic;
class SceneObject;
enum class FormType : int32_t;
enum class GemsTab : int32_t;
enum class GlobalMapStates : int32_t;

/// The button that leads the player to where a quest can be done. The screen there finds in `QuestsUtils::Hints` what
/// to point at.
class QuestTransferBaseContext : public SimpleContext {
    VANTREL_OBJECT(QuestTransferBaseContext)
public:
    StringProperty GoToButtonText;

    void Set(const UserReadGuard& user, const UserRef<QuestState>& quest);
    void ClickTransfer();
    /// And tells the tutorial.
    void ClickTransferAndRaiseEvent();

    /// The page of the story that a quest belongs to. False for other quests.
    static bool OpenStoryStep(const QuestState& state);
    /// On the player's own base, without the screens in front.
    static void OpenMap(GlobalMapStates map = {});

protected:
    virtual void DoTechQuestAction(const QuestState& state) = 0;
    virtual void DoTroopsQuestAction(const QuestState& state) = 0;
    virtual void DoDragonBattleAction() = 0;
    virtual void DoDragonInfoAction() = 0;
    /// Where the building should stand; absent when that doesn't matter.
    virtual std::optional<int32_t> GetTargetSlot(const UserReadGuard& user, int32_t prototypeId, int32_t typeId) = 0;

    static void Open(FormType type, const Ref<Object>& state = nullptr);
    template <class Tab>
    static void OpenTab(FormType type, Tab tab) {
        OpenTab(type, static_cast<int32_t>(tab));
    }
    static void OpenTab(FormType type, int32_t tab);
    static void OpenGems(GemsTab tab);
    static void OpenInvitations();
    // These close all screens first.
    static void MoveToBuilding(const Ref<SceneObject>& building);
    /// Or tells of it when the player has none.
    static void MoveToTargetBuilding(int32_t buildingTypeId);
    /// The one that is hinted at.
    static void OpenRequiredTechnology();
    static void OpenShopForOutside();

    UserRef<QuestState> _quest;
    Ref<const SceneObjectType> _requiredSot;

private:
    /// Some quests have a way of their own. False for the others.
    static bool OpenSpecific(int32_t prototypeId);
    static void DoCaravansSentAction();
    static void DoCollectScrewsAction();
    void OpenRequiredBuilding(const QuestState& state);

    QuestTargetType _target = QuestTargetType::None;
};

/// As the quest's own screen leads there.
class QuestTransferContext : public QuestTransferBaseContext {
    VANTREL_OBJECT(QuestTransferContext)
protected:
    void DoTechQuestAction(const QuestState& state) override;
    void DoTroopsQuestAction(const QuestState& state) override;
    void DoDragonBattleAction() override;
    void DoDragonInfoAction() override;
    std::optional<int32_t> GetTargetSlot(const UserReadGuard& user, int32_t prototypeId, int32_t typeId) override;
};

/// As the lists of quests do.
class VantrelQuestTransferContext : public QuestTransferBaseContext {
    VANTREL_OBJECT(VantrelQuestTransferContext)
protected:
    void DoTechQuestAction(const QuestState& state) override;
    void DoTroopsQuestAction(const QuestState& state) override;
    void DoDragonBattleAction() override;
    void DoDragonInfoAction() override;
    std::optional<int32_t> GetTargetSlot(const UserReadGuard& user, int32_t prototypeId, int32_t typeId) override;
};

/// Offers the shop to a player who wants to use generals and hasn't built their headquarters.
void OfferGeneralsHeadquarters();
/// To one who can't yet: the level from which on they can be had.
void TellGeneralsLevel();

}
