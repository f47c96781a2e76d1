#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/market/UserBmiData.h"
#include "model/player/Resources.h"

namespace vantrel {

class Skill;

class ImproveSkillInput : public Object {
    VANTREL_OBJECT(ImproveSkillInput)
    int32_t SkillTypeId = 0;
};

class ImproveSkillOutput : public Object {
    VANTREL_OBJECT(ImproveSkillOutput)
    Ref<vantrel::Skill> Skill;
};

/// Starts the research of a skill's next level. This costs a skill point and takes time.
class ImproveSkillCmd : public UserEditCmd<ImproveSkillCmd, ImproveSkillInput, ImproveSkillOutput> {
public:
    explicit ImproveSkillCmd(int32_t skillTypeId);

protected:
    void Validate(const UserReadGuard& user, const Ref<ImproveSkillInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<ImproveSkillInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<ImproveSkillInput>& input, const Ref<ImproveSkillOutput>& output) override;
};

class DiscardPointsInput : public Object {
    VANTREL_OBJECT(DiscardPointsInput)
    Dictionary<int32_t, int32_t> PointsBySkillTypeId;
};

class DiscardPointsOutput : public Object {
    VANTREL_OBJECT(DiscardPointsOutput)
    Ref<Resources> Price;
};

/// Moves points out of skills, so that the player can spend them again. This costs resources.
class DiscardPointsCmd : public UserEditCmd<DiscardPointsCmd, DiscardPointsInput, DiscardPointsOutput> {
public:
    explicit DiscardPointsCmd(const Dictionary<int32_t, int32_t>& pointsBySkillTypeId);

protected:
    void Validate(const UserReadGuard& user, const Ref<DiscardPointsInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<DiscardPointsInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<DiscardPointsInput>& input,
              const Ref<DiscardPointsOutput>& output) override;
    void Finish(UserEditGuard&, const Ref<DiscardPointsInput>&, const Ref<DiscardPointsOutput>&) override {
        _payment.Report();
    }

private:
    Payment _payment;
};

class DiscardPointsByItemOutput : public Object {
    VANTREL_OBJECT(DiscardPointsByItemOutput)
    Ref<UserBmiData> RemovedItem;
};

/// Moves points out of skills, so that the player can spend them again. This is free the first time and later uses up a
/// black market item.
class DiscardPointsByItemCmd
    : public UserEditCmd<DiscardPointsByItemCmd, DiscardPointsInput, DiscardPointsByItemOutput> {
public:
    explicit DiscardPointsByItemCmd(const Dictionary<int32_t, int32_t>& pointsBySkillTypeId);

protected:
    void Validate(const UserReadGuard& user, const Ref<DiscardPointsInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<DiscardPointsInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<DiscardPointsInput>& input,
              const Ref<DiscardPointsByItemOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<DiscardPointsInput>& input,
                const Ref<DiscardPointsByItemOutput>& output) override;

private:
    bool _isFreeDiscard = false;
    List<Ref<UserBmiData>> _usedItems;  // null if it is free
};

}
