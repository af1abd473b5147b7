#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "support/Testing.h"
#include "ui/binding/BindingManager.h"
#include "ui/binding/NotifyPropertyBase.h"
#include "ui/binding/NotifyPropertyBehaviour.h"

using namespace engine;

namespace {

class Profile : public NotifyPropertyBase {
public:
    PROPERTY(Coin, int)
    PROPERTY(DisplayName, std::string)
    PROPERTY(Friends, std::vector<std::string>)
};

class Screen : public NotifyPropertyBehaviour {
public:
    Ref<Text> Title;
    Ref<Button> YesBtn;
    void OnYes() { ++answers_; }
    void Open(Profile& model) {
        RegisterBind(model.Bind(this, MEMBER(model, Coin), MEMBER(*this, Title)), true);
        RegisterBind(model.Bind(this, MEMBER(model, Coin), [](int) {}), false);
        RegisterBind(model.Bind(this, MEMBER(model, Friends), [](const std::vector<std::string>&) {}), false);
        RegisterBind(Bind(this, MEMBER(*this, YesBtn), &Screen::OnYes), false);
        RegisterBind(model.Bind(this, MEMBER(model, Coin), MEMBER(*this, secret_)), true);
    }
    int Secret() const { return secret_; }

private:
    int secret_ = 0, answers_ = 0;
};

TEST(Bindings, AViewFollowsItsModel) {
    BindingManager::Instance().Init();
    auto profile = std::make_shared<Profile>();
    auto& object = SceneObject::CreateWith<RectTransform>("Screen");
    auto& screen = object.AddComponent<Screen>();
    screen.Title = &object.AddComponent<Text>();
    screen.YesBtn = &object.AddComponent<Button>();
    screen.Open(*profile);
    EXPECT_EQ(screen.Title->GetText(), "0");
    profile->SetCoin(12);
    EXPECT_EQ(screen.Title->GetText(), "12");
    EXPECT_EQ(screen.Secret(), 12);
}

}  // namespace
