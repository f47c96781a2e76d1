#pragma once

#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/player/Resources.h"

namespace vantrel {

class DrawingPart;

/// Sells parts of drawings for resources. The player can have several copies of a part. To sell two of them, add the
/// part to the list twice.
class SellDrawingCmd : public UserEditCmd<SellDrawingCmd, List<Ref<DrawingPart>>, Resources> {
    using Parts = List<Ref<DrawingPart>>;

public:
    explicit SellDrawingCmd(const Parts& parts) : UserEditCmd("SellDrawing", parts) {}

protected:
    void Validate(const UserReadGuard& user, const Parts& parts) override;
    void PreEdit(UserEditGuard& user, const Parts& parts) override;
    void Edit(UserEditGuard& user, const Parts& parts, const Ref<Resources>& price) override;

private:
    Ref<Resources> _price;
};

}
