#pragma once

#include <cstdint>
#include <optional>

#include "model/player/UserRef.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

class SceneObject;
class SceneObjectType;
enum class DailyQuestKind : int32_t;
enum class FormType : int32_t;

/// Opens the screens of buildings, technologies and troop types, and the shop.
class FormManagerExtensions {
public:
    /// Opens the building's own screen in the next frame. If the building isn't built yet or has no screen of its own,
    /// opens its general information.
    static void OpenBuilding(const UserRef<SceneObject>& building, std::optional<int32_t> slotId = {});
    /// Like `OpenBuilding`, but opens the screen immediately.
    static void OpenBuildingSync(const UserRef<SceneObject>& building, std::optional<int32_t> slotId = {});
    /// Opens the general information about a building immediately.
    static void OpenInfo(const UserRef<SceneObject>& building, std::optional<int32_t> slotId = {});
    /// Opens the information about a building, a technology or a troop type. If the player owns a building of this
    /// type, shows the player's own building with its level.
    static void OpenObjectInfo(const Ref<const SceneObjectType>& type);
    static bool HasCustomForm(int32_t typeId);
    /// Opens `screen` if the player has a building of this type. Otherwise shows the requirements for building it.
    static void OpenIfBuilt(int32_t typeId, const ToOpen<FormType>& screen);
    /// Opens the shop with a certain tab or offer. If the shop is already open, closes it first.
    static void OpenBank(const Ref<Object>& state);
};

/// Opens screens for code that several games share. Each game implements this interface with its own screens.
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
