#pragma once

#include "view/binding/families/LoaderBindings.h"
#include "view/binding/families/NumericBindings.h"
#include "view/binding/toolkit/PictureBindings.h"
#include "view/layout/ScrollControls.h"

namespace vantrel {

/// Other names for some of those that its node loads.
class BindingTextValueReplacer : public Component {
    VANTREL_OBJECT(BindingTextValueReplacer)
    class AlternativeValuePair : public Object {
        VANTREL_OBJECT(AlternativeValuePair)
        List<String> RealValues = List<String>::New();
        String AlternativeValue;
    };
    List<Ref<AlternativeValuePair>> AlternativeValuePairs;

    /// By what the replacer of a node tells, if it has one.
    static String Replace(const SceneNode& node, const String& value);
};

class VantrelTextureLoader : public UUITextureLoaderBinding {
    VANTREL_OBJECT(VantrelTextureLoader)
protected:
    String NameOf(const String& value) const override { return BindingTextValueReplacer::Replace(*Node(), value); }
};

VANTREL_ENUM(TroopsIconStyle, int32_t, Normal = 0, MiniSize = 1, Reward = 2)

/// The portrait of a type of troops. All forms of a type share it.
class VantrelTroopsIconBinding : public SpriteLoaderBinding {
    VANTREL_OBJECT(VantrelTroopsIconBinding)
    TroopsIconStyle IconStyle = TroopsIconStyle::Normal;

protected:
    void ApplyNewValue(const String& typeId) override;
};

/// From which level on an alliance's achievement has the next picture.
class VantrelAllianceAchievementIconNameHelper : public ContentRecord<VantrelAllianceAchievementIconNameHelper> {
    VANTREL_OBJECT(VantrelAllianceAchievementIconNameHelper)
    /// By type; those that aren't listed have none.
    Dictionary<int32_t, List<int32_t>> Levels;

    /// Empty when there is no picture.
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

/// The looks of towers, by the number of their skin.
class TowerSkinNameHelper : public ContentRecord<TowerSkinNameHelper> {
    VANTREL_OBJECT(TowerSkinNameHelper)
    List<String> SkinNames;
    /// Of numbers that have none.
    String DefaultSkinName = "Tower";

    String GetSpriteName(const String& id) const;
};
class UUITowerSkinLoadingBinding : public UUIMapSkinLoadingBinding {
    VANTREL_OBJECT(UUITowerSkinLoadingBinding)
protected:
    String SkinOf(const String& value) const override { return TowerSkinNameHelper::Instance()->GetSpriteName(value); }
};

/// Shows a kind of reward.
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

/// Shows only so many of the `UUIItemLimitable` items below it.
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

/// Keeps the item that a wheel has chosen and a number, which counts from 1, the same.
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

/// Puts an icon where it fits for a type of troops.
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
