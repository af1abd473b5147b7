// Gives every text the letters of the player's language: screens are laid out with three fonts, and each language has
// its own three. A view asks for them when it opens. Stands in the first scene with the sets of all languages.
#pragma once

#include "data/LocalizationService.h"
#include "engine/scene/Component.h"
#include "engine/ui/Font.h"

// The fonts of some languages.
struct FontInfo {
    std::vector<SystemLanguage> SupportLanguageList;
    std::shared_ptr<engine::Font> DefaultText, BoldText, TitleText;
    static void Describe(engine::TypeBuilder<FontInfo>& type);
};

class FontManager : public engine::Component {
    DESCRIBED(FontManager)
public:
    inline static engine::Ref<FontManager> Instance;
    FontInfo SelectedFont;           // without fonts until a language is set
    std::vector<FontInfo> InfoList;  // the first one that knows a language serves it
    int SelectedLanguage = 0;

    // Open views keep their fonts. A language that no set knows gets the first set.
    static void SetLanguage(::SystemLanguage language);
    // All texts of a view, hidden ones too: those in a font named "Title" get the title font, in one named "Bold" the
    // bold one, the others the default one.
    static void SetFont(const engine::Component& view);

    void OnCreated() override;
};
