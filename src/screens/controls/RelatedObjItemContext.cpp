#include "screens/controls/RelatedObjItemContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/buildings/BuildingInfoHelper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormTabs.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/FormNavigation.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(RelatedObjItemContext, Context,
    FIELD(TypeId), FIELD(GroupId), FIELD(Name), FIELD(Level), FIELD(ShowAvatar), FIELD(ButtonVisibility), FIELD(Job),
    FIELD(NextLevel), METHOD(OnOpenRequired), METHOD(OnOpenRelated))

static void Open(const ToOpen<FormType>& screen) { AppViewModel::Forms()->Open(screen); }

void RelatedObjItemContext::ShowText(Groups group, const String& name, const String& level) {
    _type = nullptr;
    GroupId.Set(group);
    Name.Set(name);
    Level.Set(level);
    ButtonVisibility.Set(false);
    ShowAvatar.Set(false);
}

void RelatedObjItemContext::Set(int32_t level) {
    ShowText(Groups::PlayerLevel, "", Localized("controls-requiredPlayerLevel-requiredLevel", level));
}

void RelatedObjItemContext::Set(const WonRaid& raid) {
    ShowText(Groups::Achievement, Localized("controls-requiredRaid", raid.Level), "");
}

/// Shows a building, a technology or troops with a button that opens it.
void RelatedObjItemContext::ShowType(const Ref<const SceneObjectType>& type) {
    _type = type;
    TypeId.Set(type->Id);
    const auto name = LocalizedText::TextOf(type->Name);
    if (type->IsBuilding()) {
        GroupId.Set(Groups::Building);
        Name.Set(BuildingFormatHelper::GetFormattedBuildingString(type));
    } else {
        GroupId.Set(type->IsTechnology() ? Groups::Technology : Groups::Troops);
        Name.Set(name);
    }
    ButtonVisibility.Set(true);
    ShowAvatar.Set(true);
}

void RelatedObjItemContext::Set(const Ref<const SceneObjectType>& type) {
    if (!type) return;
    ShowType(type);
    Level.Set("");
}

void RelatedObjItemContext::Set(const Supported& troops) {
    ShowType(troops.Type);
    Level.SetFormat("+{0}", troops.Bonus);
}

void RelatedObjItemContext::Set(const Opened& opened) {
    ShowType(opened.Type);
    if (opened.FromLevel > 1)
        Level.SetLocalizedValue("controls-requiredObject-buildingLevel", opened.FromLevel);
    else
        Level.Set("");
}

/// Shows a building or a technology that the player must have at a certain level. If the player is already building or
/// researching it, also shows this job, so that the player can speed it up.
void RelatedObjItemContext::Set(const UserReadGuard& user, const Ref<const RequiredObject>& required) {
    _objectInProgress.Reset();
    Job->Set(user, nullptr);
    if (required->RequiredType == RequiredType::Achievement)
        return ShowText(Groups::Achievement, Localized("forms-buildingInfo-requiredAchievement"), "");
    const auto type = StaticData::GetObjectType(required->TypeId);
    // Some upgrades also cost items of the black market. These are shown as part of the price, so their row stays empty
    // here. `Achievement` is the group for rows that don't show an object.
    if (required->RequiredType != RequiredType::SceneObject || !type) return ShowText(Groups::Achievement, "", "");
    ShowType(type);
    _requiredLevel = required->Level;
    Level.SetLocalizedValue("controls-requiredObject-buildingLevel", required->Level);
    // `_objectInProgress` stays null unless the player is building or researching the object now.
    const auto objects = type->IsBuilding() ? user.Sector().Buildings() : user.Technologies().Get();
    _objectInProgress.Set(user, objects.FirstOrDefault([&](const auto& object) {
        return object->TypeId == type->Id && object->InProgress();
    }));
    NextLevel.Set("");
    if (_objectInProgress.IsNull()) return;
    Job->Set(user, BoostState::For(_objectInProgress));
    if (const auto nextLevel = _objectInProgress.Get(user)->NextLevel(); nextLevel < _requiredLevel)
        NextLevel.SetLocalizedValue("controls-requiredObject-nextLevel", nextLevel);
}

String RelatedObjItemContext::NameAndLevel() const {
    if (_type && _requiredLevel > 0)
        return Format("{0} {1}", Name.Value(), Localized("forms-unitShop-level", _requiredLevel));
    if (String::IsNullOrEmpty(Name.Value())) return Level.Value();
    // "{1: *}" writes a space before the text, or nothing if the text is empty.
    return Format("{0}{1: *}", Name.Value(), Level.Value());
}

bool RelatedObjItemContext::OpenOwnScreen() const {
    if (!AppModel::ReadUser().Sector().GetBuildingByType(_type->Id)) return false;
    switch (_type->Id) {
    case BuildingTypeId::BuildingIdConsulate: Embassy::Open(EmbassyTab::BuildingInfo); return true;
    case BuildingTypeId::BuildingIdCommandCenter: Open(New<CommandCenterState>()); return true;
    case BuildingTypeId::BuildingIdResearchCenter:
        Open(New<ScientificCenterState>(ScientificCenterTab::Info, /*scrollTop=*/true));
        return true;
    case BuildingTypeId::BuildingIdIndustrialRadar: Service<IFormOpener>()->OpenRadarBuildingInfoTab(); return true;
    case BuildingTypeId::BuildingIdBunker:
        Open({FormType::BunkerForm, FormNavigation::OpenTab(FormTabs::BunkerInfo)});
        return true;
    default: return false;
    }
}

void RelatedObjItemContext::OnOpenRelated() {
    if (!_type) return;
    if (!_type->IsBuilding()) return FormManagerExtensions::OpenObjectInfo(_type);
    if (!OpenOwnScreen()) Open(New<BuildingInfoState>(_type, BuildingInfoMode::Shortened, _requiredLevel));
}

/// Opens the building's own screen if the player has the building and it has such a screen. Otherwise opens the
/// information about the object. If a building of this type is being built or upgraded now, opens that building, even
/// if the player has others of the same type.
void RelatedObjItemContext::OnOpenRequired() {
    if (!_type) return;
    if (!_type->IsBuilding()) return FormManagerExtensions::OpenObjectInfo(_type);
    if (OpenOwnScreen()) return;
    if (_objectInProgress.IsNull())
        FormManagerExtensions::OpenObjectInfo(_type);
    else
        Open(New<BuildingInfoState>(_objectInProgress));
}

}
