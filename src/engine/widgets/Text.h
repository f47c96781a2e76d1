#pragma once

#include "engine/graphics/Graphic.h"
#include "engine/layout/LayoutParts.h"
#include "engine/text/TextLayout.h"

namespace vantrel {

/// Shows a text in its rectangle.
class Text : public Implements<Graphic, ILayoutElement> {
    VANTREL_OBJECT(Text)
public:
    /// Returns the text that the player reads. A subclass can store a text with markup, and return it without the
    /// markup.
    virtual String GetText() const { return _text; }
    virtual void SetText(const String& text);

    /// Returns the text's own font or the default one.
    const Link<vantrel::Font>& UsedFont() const;
    int32_t FontSize() const noexcept { return _fontSize; }
    void SetFontSize(int32_t size) { Change(_fontSize, size); }
    float LineSpacing() const noexcept { return _lineSpacing; }
    void SetLineSpacing(float spacing) { Change(_lineSpacing, spacing); }
    bool Wraps() const noexcept { return _wraps; }
    void SetWraps(bool wraps) { Change(_wraps, wraps); }
    bool OverflowsDown() const noexcept { return _overflowsDown; }
    void SetOverflowsDown(bool overflows) { Change(_overflowsDown, overflows); }

    /// The number of pixels on the screen per unit of the rectangle.
    float PixelsPerUnit() const;
    TextSettings SettingsFor(Vector2 extents) const;
    /// The layout that was drawn last.
    TextLayout& Layout() noexcept { return _layout; }
    /// Returns the vertices of the letters' outlines. They have the order of the text's own mesh.
    std::vector<UiVertex> OutlineVertices(float width) const;

    LayoutSize SizeOn(int32_t axis) const override;
    Link<Texture> MainTexture() const override;

protected:
    void FillMesh(UiMesh& mesh) override;
    /// Returns the text to draw. A subclass can shorten the result of GetText() if it doesn't fit the rectangle.
    virtual String DrawnText(const TextSettings&) { return GetText(); }
    const String& StoredText() const noexcept { return _text; }

    void WhenEnabled() override;
    void WhenDisabled() override;

private:
    /// Sets a field. If its value changes, the text is measured and drawn again.
    template <class T>
    void Change(T& value, const T& wanted) {
        if (value == wanted) return;
        value = wanted;
        SetAllDirty();
    }

    String _text = "";
    Link<vantrel::Font> _font;  // null for the default font
    int32_t _fontSize = 14;
    vantrel::FontStyle _fontStyle = vantrel::FontStyle::Normal;
    TextAnchor _anchor = TextAnchor::UpperLeft;
    float _lineSpacing = 1;
    bool _wraps = true;
    bool _overflowsDown = false;
    /// If true, the font has the largest size between `_minSize` and `_maxSize` at which the text fits the rectangle.
    bool _fitsSize = false;
    int32_t _minSize = 10;
    int32_t _maxSize = 40;
    mutable TextLayout _layout;  // also used for measuring
};

}
