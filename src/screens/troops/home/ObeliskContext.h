#pragma once

#include "model/player/UserRef.h"
#include "screens/boosts/JobContext.h"
#include "screens/controls/TreeElementContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class Skill;
class SkillType;

/// A skill in its cell of the tree.
class SkillsItemContext : public TreeElementContext {
    VANTREL_OBJECT(SkillsItemContext)
public:
    /// A `SkillEffectTypeId`, as its picture is called.
    IntProperty TypeIconIndex;
    /// Another point can be taken back from it.
    BoolProperty AvailableToDiscard;
    Child<JobContext> Job;

    struct State {
        Ref<const TreeElement> DataElement;  // null for an empty cell
        Func<int32_t(int32_t)> PointsToDiscard;
        Action<int32_t> OnDiscard;
        Action<Ref<const TreeElement>> OnOpen;
    };
    void Set(const State& state);
    const Ref<const SkillType>& Type() const noexcept { return _type; }

    void OnOpenCallback();
    void OnDiscard();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    int32_t Marks() const;
    bool IsNeeded(const UserReadGuard& user, int32_t level) const;

    State _state;
    Ref<const SkillType> _type;
};

class SkillsRowContext : public SimpleContext {
    VANTREL_OBJECT(SkillsRowContext)
    Child<ContextList<SkillsItemContext>> Elements;

    void Set(const List<SkillsItemContext::State>& row) { Elements->Set(row); }
};

/// The commander's skills. Points can be taken back from them, which costs something but for the first time.
class ObeliskContext : public FormContextBase {
    VANTREL_OBJECT(ObeliskContext)
public:
    Child<ContextList<SkillsRowContext>> SkillTreeRows;
    IntProperty ScrollIndex;
    StringProperty SkillPoints;
    /// The player chooses what to take back.
    BoolProperty ChangeModeEnabled;
    BoolProperty EnableChangeButton;
    IntProperty DiscardPointsCount;

    void OnChange();
    void OnCancel();
    void OnApply();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    /// The player has been elsewhere.
    void OnEnabled() override { OnCancel(); }

private:
    void Discard(int32_t skillTypeId);
    void OpenSkill(Ref<const TreeElement> element);
    void SetMarks(const Dictionary<int32_t, int32_t>& marks);

    Dictionary<int32_t, int32_t> _marks = Dictionary<int32_t, int32_t>::New();
};

/// `PopupType::SkillInfoPopup` is opened with the skill's `TreeElement`. Its next level is learned there.
class SkillInfoPopupContext : public PopupContextRefreshable<TreeElement> {
    VANTREL_OBJECT(SkillInfoPopupContext)
    IntProperty TypeIconIndex;
    StringProperty Name, Level, CurrentBonus, NextLevelBonus, AdditionalDescription, Time, Required, ButtonText;
    BoolProperty ShowButton;
    /// This one has to wait for that.
    BoolProperty IsAnotherLearned;

    void OnClick();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
