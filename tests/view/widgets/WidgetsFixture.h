#pragma once

#include <map>

#include "base/Register.h"
#include "engine/ScreenFixture.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/SoftwareDrawing.h"
#include "engine/resources/BuiltIn.h"
#include "engine/resources/ResourceFolder.h"
#include "system/Files.h"
#include "view/binding/DataContext.h"
#include "viewmodel/TabsContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// Contains the resources of the program, and templates that the test writes.
class PageFolder final : public Implements<Object, IResourceFolder> {
public:
    bool Exists(const String& path) const override { return files.contains(path) || _all->Exists(path); }
    std::string Read(const String& path) const override {
        return files.contains(path) ? files.at(path) : _all->Read(path);
    }
    List<String> FilesIn(const String& folder) const override { return _all->FilesIn(folder); }

    std::map<String, std::string> files;

private:
    const Ref<IResourceFolder> _all = OpenDataFolder("Resources");
};

/// A canvas of 1080 by 600 units, on which a test shows widgets that are bound to its context.
template <class TContext>
class WidgetsFixture : public ScreenFixture {
protected:
    WidgetsFixture() {
        Screen::SetSize(540, 300);
        const auto scaler = canvas->Node()->Add<CanvasScaler>();
        scaler->ReferenceResolution = {1080, 600};
        scaler->Apply();
        BuiltIn::SetFolder(folder);
        Drawing::Use(drawing);
    }
    ~WidgetsFixture() override {
        Drawing::Use(nullptr);
        BuiltIn::SetFolder(nullptr);
    }

    /// Shows nodes on the canvas, in a column. `children` is their YAML text.
    Link<SceneNode> Show(const std::string& children) {
        const auto name = Format("Page{0}", folder->files.size());
        folder->files[name + ".yaml"] =
            "RectTransform: {AnchorMin: [0, 0], AnchorMax: [1, 1], SizeDelta: [0, 0]}\n"
            "VerticalLayoutGroup: {Spacing: 10, ChildAlignment: UpperCenter, ExpandsHeight: false, ExpandsWidth: false}\n"
            "children:\n" +
            children;
        const auto page = BuiltIn::Load<SceneNode>(name)->CloneStarted(
            canvas->Node(),
            [this](const Link<SceneNode>& node) { node->GetOrAdd<VariableDataContext>()->SetContext(context); });
        Frame();
        return page;
    }
    /// Returns the position of the middle of a node on the screen, in pixels.
    static Vector2 PlaceOf(const Link<SceneNode>& node) {
        const auto* rect = RectTransform::Of(node.Get());
        return Vector2::Of(rect->ToWorld().Point(Vector3(rect->Rect().Center())));
    }
    void TapOn(const Link<SceneNode>& node) { Tap(PlaceOf(node)); }

    const Ref<PageFolder> folder = New<PageFolder>();
    const Ref<SoftwareDrawing> drawing = New<SoftwareDrawing>();
    const Ref<TContext> context = New<TContext>();
};

}
