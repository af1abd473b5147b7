// Opens, finds and closes every screen, panel and popup. Each opens in its layer; a popup waits for the one that is
// open, and a main screen takes the place of the last one. Others hear of views by their type.
//
//   Open<RewardPopupView>([](RewardPopupViewModel& popup) { popup.Init(...); });
#pragma once

#include <typeindex>
#include <unordered_map>

#include "ui/UILayer.h"
#include "ui/view/UIView.h"
#include "ui/view/ViewMarkers.h"

class UIViewController : public std::enable_shared_from_this<UIViewController> {
public:
    static std::shared_ptr<UIViewController> Instance();
    void Clear();  // the next Instance() is a new one without views

    // The roots of the layers, as they stand in the scene.
    engine::SceneObject& UICamera() { return LayerRoot(UILayer::Middle); }
    engine::SceneObject& UnderlayCamera() { return LayerRoot(UILayer::Bottom); }
    engine::SceneObject& OverlayCamera() { return LayerRoot(UILayer::Overlay); }
    engine::SceneObject& AvatarCamera() { return LayerRoot(UILayer::Avatar); }
    engine::SceneObject& PopupCamera() { return LayerRoot(UILayer::Top); }

    // Of a view class, or of a marker for all views of the kind. The first one counts.
    void RegisterUILayer(std::string_view className, UILayer layer);
    engine::Transform& GetParentLayerRoot(const engine::TypeInfo& viewType);
    bool IsUIOverlayLayer(const engine::TypeInfo& viewType) const;

    // `onLoaded` runs when the view has opened: now, later for a popup that waits, or never when the view is already
    // open. As a child of `parentView` it closes with it.
    template <class TView, class TViewModel>
    void LoadView(std::function<void(TView&, TViewModel&)> onLoaded = nullptr,
                  engine::Ref<BaseView> parentView = nullptr, engine::Ref<engine::Transform> parentTrans = nullptr) {
        Request request{&engine::TypeOf<TView>(), typeid(TView), nullptr, nullptr, parentView, parentTrans};
        request.makeViewModel = [] { return std::make_shared<TViewModel>(); };
        if (onLoaded) {
            request.onLoaded = [onLoaded](BaseView& view) {
                onLoaded(dynamic_cast<TView&>(view), dynamic_cast<TViewModel&>(*view.ViewModel()));
            };
        }
        Load(request);
    }
    // With all its children. False when no open view has it. With or without `unloadAsset`, what only this view showed
    // is freed.
    bool CloseView(const std::shared_ptr<BaseViewModel>& viewModel, bool unloadAsset);
    // For view-models that close themselves.
    bool CloseView(BaseViewModel& viewModel) {
        return CloseView(std::static_pointer_cast<BaseViewModel>(viewModel.shared_from_this()), true);
    }
    // T is a view, a view-model or a marker; views opened inside others are left alone.
    template <class T>
    void CloseAllView() {
        CloseAll([](BaseView& view) {
            return dynamic_cast<T*>(&view) ||
                   dynamic_cast<T*>(static_cast<NotifyPropertyBase*>(view.ViewModel().get()));
        });
    }

    template <class T>
    engine::Ref<T> GetView() const {
        auto views = GetViewList<T>();
        return views.empty() ? engine::Ref<T>() : views.front();
    }
    template <class T>
    std::vector<engine::Ref<T>> GetViewList() const {
        std::vector<engine::Ref<T>> found;
        for (auto& view : loadedView_) {
            if (!IsOpen(view)) continue;
            if (T* one = dynamic_cast<T*>(view.Get())) found.push_back({one, *view});
        }
        return found;
    }

    using ViewAction = engine::Action<BaseView*>;
    template <class T>
    void RegisterOnViewOpenCloseAction(ViewAction onOpen, ViewAction onClose) {
        if (onOpen) onViewOpenAction_[typeid(T)].push_back(std::move(onOpen));
        if (onClose) onViewCloseAction_[typeid(T)].push_back(std::move(onClose));
    }
    template <class T>
    void UnRegisterOnViewOpenCloseAction(const ViewAction& onOpen, const ViewAction& onClose) {
        Unregister(onViewOpenAction_, typeid(T), onOpen);
        Unregister(onViewCloseAction_, typeid(T), onClose);
    }
    void DoRegisteredOpenAction(BaseView& view);
    void DoRegisteredCloseAction(BaseView& view);

    // The heights of the bars above and below, which screens keep clear of.
    void SetTopBottomOffSet(float top, float bottom);
    float TopOffset() const { return topOffset_; }
    float BottomOffset() const { return bottomOffset_; }

    // "1d 3h ", "45m 10s".
    static std::string GetTimeDisplay(engine::TimeSpan time);

private:
    struct Request {
        const engine::TypeInfo* type;
        std::type_index index;
        std::function<std::shared_ptr<BaseViewModel>()> makeViewModel;
        std::function<void(BaseView&)> onLoaded;
        engine::Ref<BaseView> parentView;
        engine::Ref<engine::Transform> parentTrans;
    };
    using ViewActions = std::unordered_map<std::type_index, std::vector<ViewAction>>;

    engine::SceneObject& LayerRoot(UILayer layer);
    void Load(const Request& request);
    bool TryEnqueueView(const Request& request);
    void RemoveChildView(BaseView& view);
    void CloseAll(const std::function<bool(BaseView&)>& matches);
    static bool IsOpen(const engine::Ref<BaseView>& view) { return view && !view->IsClosing(); }
    static void Unregister(ViewActions& actions, std::type_index type, const ViewAction& action);

    engine::Ref<engine::SceneObject> roots_[5];
    std::vector<engine::Ref<BaseView>> loadedView_;
    engine::Ref<BaseView> singletonView_;
    std::string lastLoadedViewName_;
    ViewActions onViewOpenAction_, onViewCloseAction_;
    std::unordered_map<std::string, UILayer> uiLayerMapper_;
    float topOffset_ = 0, bottomOffset_ = 0;
};

// Opens a view with its own kind of view-model, which `prepare` fills before the view is shown.
template <class TView>
void Open(std::function<void(typename TView::Model&)> prepare = nullptr) {
    std::function<void(TView&, typename TView::Model&)> onLoaded;
    if (prepare) onLoaded = [prepare](TView&, typename TView::Model& model) { prepare(model); };
    UIViewController::Instance()->LoadView<TView, typename TView::Model>(onLoaded);
}
// The same inside another view: it stands below it in the scene and closes with it.
template <class TView>
void OpenInside(BaseView& parent, std::function<void(typename TView::Model&)> prepare = nullptr) {
    std::function<void(TView&, typename TView::Model&)> onLoaded;
    if (prepare) onLoaded = [prepare](TView&, typename TView::Model& model) { prepare(model); };
    UIViewController::Instance()->LoadView<TView, typename TView::Model>(onLoaded, &parent, &parent.GetTransform());
}
