#pragma once

#include <cstdint>
#include <optional>

#include "model/player/UserRef.h"

namespace vantrel {

class FormNavigationState;
class SceneObject;
class SceneObjectType;
enum class DailyQuestKind : int32_t;
enum class FormType : int32_t;

/// Opens a building, technology or troop on the screen that shows such a one.
class FormManagerExtensions {
public:
    /// On a screen of its own, if it has one and is built; otherwise its general information. In the next frame.
    static void OpenBuilding(const UserRef<SceneObject>& building, std::optional<int32_t> slotId = {});
    /// The same at once.
    static void OpenBuildingSync(const UserRef<SceneObject>& building, std::optional<int32_t> slotId = {});
    /// Its general information at once.
    static void OpenInfo(const UserRef<SceneObject>& building, std::optional<int32_t> slotId = {});
    /// What the player has of it, or would get.
    static void OpenObjectInfo(const Ref<const SceneObjectType>& type);
    static bool HasCustomForm(int32_t typeId);
    /// The screen of a building that the player has, or else what he needs for that building.
    static void OpenIfBuilt(int32_t typeId, FormType form, const Ref<FormNavigationState>& state);
    /// On another tab or offer, also where the bank is on screen already.
    static void OpenBank(const Ref<FormNavigationState>& state);
};

/// Opens the screens of features that look different from game to game.
class IFormOpener : public Interface {
public:
    virtual void OpenPeriodicQuestsForm() = 0;
    virtual void OpenPeriodicQuestsForm(int32_t questGroupId) = 0;
    virtual void OpenDailyQuestsForm(DailyQuestKind questsKind) = 0;
    virtual void OpenDailyQuestsForm() = 0;
    virtual void OpenRaidLocations() = 0;
    virtual void OpenFutureInfestations() = 0;
    virtual void OpenRadarDefaultTab() = 0;
    virtual void OpenDynamicMines() = 0;
    virtual void OpenRadarBuildingInfoTab() = 0;
    virtual void OpenRadarForm(int32_t tabIndex) = 0;
};

class VantrelFormOpener : public Implements<Object, IFormOpener> {
public:
    void OpenPeriodicQuestsForm() override;
    void OpenPeriodicQuestsForm(int32_t questGroupId) override;
    void OpenDailyQuestsForm(DailyQuestKind questsKind) override;
    void OpenDailyQuestsForm() override;
    void OpenRaidLocations() override;
    void OpenFutureInfestations() override;
    void OpenRadarDefaultTab() override;
    void OpenDynamicMines() override;
    void OpenRadarBuildingInfoTab() override;
    void OpenRadarForm(int32_t tabIndex) override;
};

}
