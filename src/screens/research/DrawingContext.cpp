#include "screens/research/DrawingContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/market/BuyBlackMarketOfferCmd.h"
#include "model/player/Buyable.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/research/TechInfoContext.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(DrawingContext, Context, "Assets.Mobile.ViewModel.Base.Forms.TechInfo.DrawingContext", FIELD(IsCollected),
    FIELD(PartNumber), FIELD(Price), METHOD(OnClick))

/// Returns the parts of the drawing that a technology still needs, or none if it needs no drawing.
List<DrawingContext::Data> DrawingContext::GetParts(const UserReadGuard& user, const SceneObject& technology) {
    auto parts = List<Data>::New();
    const auto type = technology.Type();
    const auto drawing = StaticData::GetDrawingForTechnology(type->Id);
    if (technology.Level() > 0 || technology.InProgress() || !drawing || !drawing->DrawingInfo ||
        !TechnologyWrapperReadOnly::TechnologyRequiresDrawings(*type) ||
        user.Drawings().HasCompleteDrawing(drawing->Id))
        return parts;
    DrawingPart part;
    part.TypeId = drawing->Id;
    for (; part.Part < drawing->DrawingInfo->PartsCount; ++part.Part)
        parts.Add({type, part.Part + 1, user.Drawings().HasDrawingPart(part)});
    return parts;
}

/// Shows one part of the drawing, with its price if the player doesn't have it.
void DrawingContext::Set(const UserReadGuard& user, const Data& data) {
    _technology = data.Technology;
    IsCollected.Set(data.IsCollected);
    PartNumber.Set(data.PartNumber);
    const auto& price = StaticData::GetDrawingForTechnology(_technology->Id)->DrawingInfo->PricePerPart;
    if (IsCollected || !price)
        Price->Set(nullptr);
    else
        Price->SetPrice(user, price);
}

/// Returns true if all technologies that this one requires are researched.
static bool HasPreviousTechnologies(const SceneObjectType& technology) {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto object = user.Technologies()[technology.Id];
    const auto missing = object ? object->Buyable().MissingObjects : nullptr;
    return !missing || !missing.Any([](const auto& required) {
        const auto type =
            required->RequiredType == RequiredType::SceneObject ? StaticData::GetObjectType(required->TypeId) : nullptr;
        return type && type->IsTechnology();
    });
}

/// Buys this part of the drawing.
void DrawingContext::OnClick() {
    if (IsCollected || !Price->Resources()) return;
    const auto text = [](const char* key) { return Localized(key); };
    const auto tell = [&](const char* key) { AppViewModel::Dialogs()->OpenMessageBox(text(key)); };
    constexpr int32_t QuestPart = 2;
    if (TechnologyTypeId{_technology->Id} == TechnologyTypeId::Airbase && PartNumber == QuestPart)
        return tell("forms-techInfo-drawings-questDrawing");
    const auto price = Price->Resources()->Clone();
    if (price->BlackCrystals <= 0 && !HasPreviousTechnologies(*_technology))
        return tell(TechInfoContext::IsFutureTechnology(_technology->Id)
                        ? "forms-techInfo-drawing-needPrevFutureTechnologies"
                        : "forms-techInfo-drawing-needPrevTechnologies");
    const auto order = New<BuyBlackMarketOfferInput>();
    order->TypeId = StaticData::GetDrawingId(_technology->Id);
    order->Number = PartNumber - 1;
    MiniBankHelper::ValidatePurchase(
        {.Price = price,
         .OnOkCallback = Agreed(New<BuyBlackMarketOfferCmd>(order)),
         .DescriptionText = text(price->GoldMoney > 0 ? "popup-techInfo-buyDrawingDescription"
                                                      : "popup-techInfo-buyDrawingForProtoCrystalsDescription"),
         .AlwaysAsks = true});
}

}
