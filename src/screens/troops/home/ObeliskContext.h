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

/// A cell of the skill tree with a skill of the commander. The commander is the player's own character.
class SkillsItemContext : public TreeElementContext {
    VANTREL_OBJECT(SkillsItemContext)
public:
    /// The `SkillEffectTypeId` that selects the picture.
    IntProperty TypeIconIndex;
    /// True if the player can take back another point from this skill.
    BoolProperty AvailableToDiscard;
    /// True if the player must learn other skills first.
    BoolProperty IsLocked;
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
    /// Returns how many points of this skill the player has marked to take back.
    int32_t MarkedPoints() const;
    bool IsNeeded(const UserReadGuard& user, int32_t level) const;

    State _state;
    Ref<const SkillType> _type;
};

class SkillsRowContext : public Context {
    VANTREL_OBJECT(SkillsRowContext)
    Child<ContextList<SkillsItemContext>> Elements;

    void Set(const List<SkillsItemContext::State>& row) { Elements->Set(row); }
};

/// The screen with the commander's skill tree. The player can take back points from skills. Only the first time is
/// free.
class ObeliskContext : public FormContextBase {
    VANTREL_OBJECT(ObeliskContext)
public:
    Child<ContextList<SkillsRowContext>> SkillTreeRows;
    IntProperty ScrollIndex;
    StringProperty SkillPoints;
    /// True while the player selects the points to take back.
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
    /// Removes all marks, so that each visit to this screen begins without marked points.
    void OnEnabled() override { OnCancel(); }

private:
    void Discard(int32_t skillTypeId);
    void OpenSkill(Ref<const TreeElement> element);
    void SetMarks(const Dictionary<int32_t, int32_t>& marks);

    Dictionary<int32_t, int32_t> _marks = Dictionary<int32_t, int32_t>::New();
};

/// Lets the player learn the next level of a skill. `PopupType::SkillInfoPopup` is opened with the skill's
/// `TreeElement`.
class SkillInfoPopupContext : public PopupContextRefreshable<TreeElement> {
    VANTREL_OBJECT(SkillInfoPopupContext)
    IntProperty TypeIconIndex;
    StringProperty Name, Level, CurrentBonus, NextLevelBonus, AdditionalDescription, Time, Required, ButtonText;
    BoolProperty ShowButton;
    /// True if the player can't learn this skill now, because another skill is being learned.
    BoolProperty IsAnotherLearned;

    void OnClick();

protected:
    bool NullableState() const override { return false; }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
