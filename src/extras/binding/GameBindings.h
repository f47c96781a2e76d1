#pragma once

#include "extras/binding/LoaderBindings.h"
#include "extras/binding/PictureBindings.h"
#include "extras/layout/ScrollControls.h"
#include "view/binding/NumericBindings.h"

namespace vantrel {

/// Lets a template show other pictures than usual. Before a binding of the same node loads a picture, it asks this
/// component for another name. For example, several types of troops can get the same icon.
class BindingTextValueReplacer : public Component {
    VANTREL_OBJECT(BindingTextValueReplacer)
    class AlternativeValuePair : public Object {
        VANTREL_OBJECT(AlternativeValuePair)
        List<String> RealValues = List<String>::New();
        String AlternativeValue;
    };
    List<Ref<AlternativeValuePair>> AlternativeValuePairs;

    /// Returns the name that replaces `value`: the `AlternativeValue` of the first pair whose `RealValues` contain
    /// `value`. Returns `value` itself if there is no such pair or if the node has no `BindingTextValueReplacer`.
    static String Replace(const SceneNode& node, const String& value);
};

class VantrelTextureLoader : public UUITextureLoaderBinding {
    VANTREL_OBJECT(VantrelTextureLoader)
protected:
    String NameOf(const String& value) const override { return BindingTextValueReplacer::Replace(*Node(), value); }
};

VANTREL_ENUM(TroopsIconStyle, int32_t, Normal = 0, MiniSize = 1, Reward = 2)

/// Shows the icon of a type of troops. All forms of these troops, for example the regular and the gold form, have the
/// same icon.
class VantrelTroopsIconBinding : public SpriteLoaderBinding {
    VANTREL_OBJECT(VantrelTroopsIconBinding)
    TroopsIconStyle IconStyle = TroopsIconStyle::Normal;

protected:
    void ApplyNewValue(const String& typeId) override;
};

/// The levels at which the picture of an alliance's achievement changes.
class VantrelAllianceAchievementIconNameHelper : public ContentRecord<VantrelAllianceAchievementIconNameHelper> {
    VANTREL_OBJECT(VantrelAllianceAchievementIconNameHelper)
    /// The levels at which the picture changes, by the type of the achievement. Types that aren't listed have no
    /// picture.
    Dictionary<int32_t, List<int32_t>> Levels;

    /// Returns the name of the picture. Returns an empty string if there is no picture.
    String GetSpriteName(int32_t typeId, int32_t level) const;
};
class VantrelAllianceAchievementSpriteLoader : public SpriteLoaderBinding {
    VANTREL_OBJECT(VantrelAllianceAchievementSpriteLoader)
    BindingPath Level;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void ApplyNewValue(const String& typeId) override;

private:
    FoundProperty _level;
};

/// The templates for the skins of towers. A skin changes how a tower looks. `SkinNames` contains the name of the
/// template for each skin. The index is the number of the skin.
class TowerSkinNameHelper : public ContentRecord<TowerSkinNameHelper> {
    VANTREL_OBJECT(TowerSkinNameHelper)
    List<String> SkinNames;
    /// The template of a tower whose skin has an unknown number.
    String DefaultSkinName = "Tower";

    String GetSpriteName(const String& id) const;
};
class UUITowerSkinLoadingBinding : public UUIMapSkinLoadingBinding {
    VANTREL_OBJECT(UUITowerSkinLoadingBinding)
protected:
    String SkinOf(const String& value) const override { return TowerSkinNameHelper::Instance()->GetSpriteName(value); }
};

/// Shows a reward. The bound property contains the type of the reward.
class UUITrophyLoaderBinding : public TextBinding {
    VANTREL_OBJECT(UUITrophyLoaderBinding)
    Link<UUITrophyModuleLoader> ModuleLoader;

protected:
    void ApplyNewValue(const String& kind) override;
};

class UUITextColorBinding : public BooleanBinding {
    VANTREL_OBJECT(UUITextColorBinding)
    Color FirstColor = Color::White();
    Color SecondColor = Color::White();

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Shows only the first `Count` items below its node. Items are nodes with `UUIItemLimitable`.
class UUILayoutLimit : public Component {
    VANTREL_OBJECT(UUILayoutLimit)
    int32_t Count = 0;
    void UpdateLayout() const;

protected:
    void WhenRectangleChanged() override { UpdateLayout(); }
};
class UUIItemLimitable : public Component {
    VANTREL_OBJECT(UUIItemLimitable)
};

/// Lets the player choose a part of the alliance's emblem by turning a wheel of pictures. The bound property contains
/// the number of the selected picture, starting at 1. If the property changes, the wheel turns to the new picture.
class EmblemElementBinding : public NumericBinding {
    VANTREL_OBJECT(EmblemElementBinding)
    Link<UUIDiscreteScroll> DiscreteScroll;

protected:
    void Bind() override;
    void Unbind() override;
    void ApplyNewValue(double value) override;

private:
    void ApplyValue(int32_t index) { SetNumericValue(index + 1); }
};

/// Moves its node to a position that depends on the type of troops. `Positions` contains the position for each type in
/// `TroopTypes`. For other types, the node stays where it is.
class TroopIconHelperBinding : public NumericBinding {
    VANTREL_OBJECT(TroopIconHelperBinding)
    VANTREL_NESTED_ENUM(Modes, int32_t, SetPosition = 0, AddOffset = 1)
    Modes Mode = Modes::SetPosition;
    List<int32_t> TroopTypes;
    List<Vector3> Positions;

protected:
    void ApplyNewValue(double value) override;
};

class CustomScrollRect : public ScrollView {
    VANTREL_OBJECT(CustomScrollRect)
};

}
