#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "model/player/UserRef.h"
#include "screens/quests/QuestsUtils.h"
#include "viewmodel/Context.h"
#include "viewmodel/FormNavigation.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

class QuestCompletionPeriodic;
class SceneObject;
enum class FormType : int32_t;
enum class GemsTab : int32_t;
enum class GlobalMapStates : int32_t;

/// A button that leads to the screen or the building where the player can do a quest. The opened screen reads
/// `QuestsUtils::Hints` to find out which control it must highlight.
class QuestTransferBaseContext : public Context {
    VANTREL_OBJECT(QuestTransferBaseContext)
public:
    StringProperty GoToButtonText;

    void Set(const UserReadGuard& user, const UserRef<QuestState>& quest);
    void ClickTransfer();
    /// Does the same as `ClickTransfer`, and also informs the tutorial about the tap.
    void ClickTransferAndRaiseEvent();

    /// Opens the page of the story that the quest belongs to. Returns false if the quest belongs to no story.
    static bool OpenStoryStep(const QuestState& state);
    /// Closes all screens and shows the player's base on the map.
    static void OpenMap(GlobalMapStates map = {});

protected:
    virtual void DoTechQuestAction(const QuestState& state) = 0;
    virtual void DoTroopsQuestAction(const QuestState& state) = 0;
    virtual void DoDragonBattleAction() = 0;
    virtual void DoDragonInfoAction() = 0;
    /// Returns the slot on which the player should build for a quest of the tutorial, or null if any slot is suitable.
    virtual std::optional<int32_t> GetTargetSlot(const UserReadGuard& user, int32_t prototypeId, int32_t typeId) = 0;

    static void Open(const ToOpen<FormType>& screen);
    static void OpenTab(FormType type, TabNumber tab);
    static void OpenGems(GemsTab tab);
    static void OpenInvitations();
    /// Closes all screens and moves the camera to the building.
    static void MoveToBuilding(const Ref<SceneObject>& building);
    /// Closes all screens and moves the camera to the player's building of this type. If the player has no such
    /// building, opens the description of the type instead.
    static void MoveToTargetBuilding(int32_t buildingTypeId);
    /// Opens the screen of the technology whose type id is in `QuestsUtils::Hints`.
    static void OpenRequiredTechnology();

    UserRef<QuestState> _quest;
    /// The type of building, technology or troops that the quest requires. Null if it requires none of them, or if the
    /// player can choose between several types.
    Ref<const SceneObjectType> _requiredType;

private:
    /// Some quests need a special screen, for example the quest to join an alliance. Opens this screen. Returns false
    /// if the quest with this prototype id needs none.
    static bool OpenSpecific(int32_t prototypeId);
    static void DoCaravansSentAction();
    static void DoCollectScrewsAction();
    void OpenRequiredBuilding(const QuestState& state);

    QuestTargetType _target = QuestTargetType::None;
};

/// The button on the screen of a single quest. It leads to the place where the player can complete the quest. For
/// example, if the quest requires troops, it opens the screen of this troop type.
class QuestTransferContext : public QuestTransferBaseContext {
    VANTREL_OBJECT(QuestTransferContext)
protected:
    void DoTechQuestAction(const QuestState& state) override;
    void DoTroopsQuestAction(const QuestState& state) override;
    void DoDragonBattleAction() override;
    void DoDragonInfoAction() override;
    std::optional<int32_t> GetTargetSlot(const UserReadGuard& user, int32_t prototypeId, int32_t typeId) override;
};

/// The button of a quest in a list. It leads to the place where the player can complete the quest. For example, if the
/// quest requires troops, it opens the shop for troops.
class VantrelQuestTransferContext : public QuestTransferBaseContext {
    VANTREL_OBJECT(VantrelQuestTransferContext)
protected:
    void DoTechQuestAction(const QuestState& state) override;
    void DoTroopsQuestAction(const QuestState& state) override;
    void DoDragonBattleAction() override;
    void DoDragonInfoAction() override;
    std::optional<int32_t> GetTargetSlot(const UserReadGuard& user, int32_t prototypeId, int32_t typeId) override;
};

/// Offers to build the generals' headquarters. Call this if the player wants to use generals but doesn't have the
/// building.
void OfferGeneralsHeadquarters();
/// Shows a message with the player level that generals require. If the player has reached this level, offers to build
/// the generals' headquarters.
void ShowLevelForGenerals();

}
