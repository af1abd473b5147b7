// A line that the player types into: names, codes, search words.
#pragma once

#include "engine/ui/Selectable.h"
#include "engine/ui/Text.h"

namespace engine {

struct KeyEvent;

class InputField : public Selectable {
    DESCRIBED(InputField)
public:
    const std::string& GetText() const { return text_; }
    // Cut to the limit; reports a change.
    void SetText(std::string text);
    int characterLimit = 0;  // 0: none
    bool digitsOnly = false, oneWord = false;

    Ref<Text> textComponent;
    Ref<Graphic> placeholder;  // shown while it is empty
    Color caretColor{0.2f, 0.2f, 0.25f, 1};

    Event<const std::string&> onValueChanged;
    // The player has finished, or has left the field; see WasCanceled.
    Event<const std::string&> onEndEdit;
    // The last edit was given up, and the text is what it was before.
    bool WasCanceled() const { return canceled_; }

    bool Focused() const { return focused_; }
    // Opens the keyboard with the whole text selected.
    void Select();
    void EndEdit(bool cancel = false);
    static InputField* Current();

    uint32_t PointerKinds() const override { return Press | Click; }
    void OnPointerClick(const Touch& touch) override;
    void OnUpdate() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Listen(bool on);
    void Type(const std::string& text);
    void OnKeyDown(const KeyEvent& event);
    void Replace(size_t from, size_t to, std::string_view with);
    void Show();
    void ShowPart();
    size_t SelectionStart() const { return std::min(caret_, anchor_); }
    size_t SelectionEnd() const { return std::max(caret_, anchor_); }

    std::string text_, before_;
    size_t caret_ = 0, anchor_ = 0;  // bytes; what lies between is selected
    size_t first_ = 0;               // that is shown
    bool focused_ = false, canceled_ = false;
    double blinkFrom_ = 0;
    Ref<Graphic> mark_;  // the caret, or the selection behind the text
};

}  // namespace engine
