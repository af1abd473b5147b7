/*
 * Opens views in the scene, keeps track of them and closes them again. A request passes the popup
 * queue and the duplicate check, then its object is spawned, placed, given the registered actions
 * and, if it has none, a view-model. Top-level views are kept in loadedView_, children in their
 * parent's ChildViewList. Entries leave these lists before their view-models are closed, so code
 * that comes back here during a close does not meet them again.
 */
#include "ui/view/UIViewController.h"

#include "core/ProjectPath.h"
#include "data/LocalizationService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/Scene.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "ui/view/SpawnPool.h"

using namespace engine;

static std::shared_ptr<UIViewController> instance;

std::shared_ptr<UIViewController> UIViewController::Instance() {
    if (!instance) instance = std::make_shared<UIViewController>();
    return instance;
}
// Drops only this reference: whoever still holds the old controller keeps it alive. Registered
// layers and actions stay with the old one, so they must be registered again on the next.
void UIViewController::Clear() {
    instance = nullptr;
}

// The tags are indexed by the number of the layer, so their order must follow UILayer, and a new
// layer needs a tag and a place in roots_. A root is searched for only while its reference is
// empty.
SceneObject& UIViewController::LayerRoot(UILayer layer) {
    static constexpr const char* Tags[] = {"UnderlayUIRoot", "UIRoot", "AvatarUIRoot", "OverlayUIRoot", "PopupRoot"};
    auto& root = roots_[int(layer)];
    if (!root) root = Scene::FindWithTag(Tags[int(layer)]);
    if (!root) throw InvalidOperationError(std::string("The scene has no object tagged ") + Tags[int(layer)]);
    return *root;
}

void UIViewController::RegisterUILayer(std::string_view className, UILayer layer) {
    if (!uiLayerMapper_.emplace(className, layer).second) {
        Log::Warning(std::string(className) + " uilayer has already defined");
    }
}

// The view's own name goes first, then its markers in their order, and the search stops at the
// first hit. With markers A and B and only B registered, B's layer is taken; with no hit at all it
// is Middle.
Transform& UIViewController::GetParentLayerRoot(const TypeInfo& viewType) {
    auto layer = uiLayerMapper_.find(viewType.name);
    for (size_t i = 0; layer == uiLayerMapper_.end() && i < viewType.markers.size(); ++i) {
        layer = uiLayerMapper_.find(ReadableTypeName(viewType.markers[i].name()));
    }
    return LayerRoot(layer == uiLayerMapper_.end() ? UILayer::Middle : layer->second).GetTransform();
}

// Asks by the view's own name alone; a layer registered for one of its markers does not count
// here.
bool UIViewController::IsUIOverlayLayer(const TypeInfo& viewType) const {
    auto layer = uiLayerMapper_.find(viewType.name);
    return layer != uiLayerMapper_.end() && layer->second == UILayer::Overlay;
}

void UIViewController::Load(const Request& request) {
    // Popups queue before the duplicate check, so asking again for the popup that is open makes a
    // second one wait instead of being dropped.
    if (TryEnqueueView(request)) return;
    for (auto& open : loadedView_) {
        // Compares the exact class, and only among top-level views; one that is already closing
        // does not stop a new one.
        if (IsOpen(open) && typeid(*open) == request.index) return;
    }
    const std::string& name = request.type->name;
    SceneObject& object =
        SpawnPool::Instance->Spawn(name, nullptr, ProjectPath::PathCombine(ProjectPath::UIVIEW_PREFAB_PATH, name));
    object.SetActive(true);
    object.GetTransform().SetLocalScale(Vec3(1));
    object.name = name;
    Transform& parent = request.parentTrans ? *request.parentTrans : GetParentLayerRoot(*request.type);
    object.GetTransform().SetParent(&parent, false);
    Ref<BaseView> view = object.GetComponent<BaseView>();

    // Logged before the name is replaced, or the visit would name itself as the screen it came
    // from.
    ServiceManager::Instance()->StatisticsService->LogScreenVisit(name, lastLoadedViewName_);
    lastLoadedViewName_ = name;

    // As they are registered now: what is registered later hears of the next view.
    for (auto& action : onViewOpenAction_[request.index]) view->OnViewOpenned.Add(action);
    for (auto& action : onViewCloseAction_[request.index]) view->OnViewClosed.Add(action);
    if (dynamic_cast<ISingletonView*>(view.Get())) {
        if (singletonView_) CloseView(singletonView_->ViewModel(), true);
        singletonView_ = view;
    }
    (request.parentView ? request.parentView->ChildViewList : loadedView_).push_back(view);
    // A view that already has a view-model keeps it. This comes before onLoaded, which
    // dereferences the view-model.
    if (!view->ViewModel()) {
        Log::Line("added " + object.name + " from LoadView");
        view->SetViewModel(request.makeViewModel());
        view->ViewModel()->View = view;
    }
    if (request.onLoaded) request.onLoaded(*view);
}

bool UIViewController::TryEnqueueView(const Request& request) {
    if (!request.type->Is<IPopupView>()) return false;
    auto popups = GetViewList<IPopupView>();
    if (popups.empty()) return false;
    // Whoever starts the game anew forgets the popups that wait, too.
    dynamic_cast<BaseView&>(*popups.front()).OnViewClosed.Add(WhileAlive(this, [this, request](BaseView*) {
        // Goes through the whole of Load again, so the request waits anew if another popup is open
        // by then. The request is captured by value because the caller's copy is gone by now.
        Load(request);
    }));
    return true;
}

// Pictures, sounds and materials are counted: those of the view have gone with it, so there is nothing to unload.
bool UIViewController::CloseView(const std::shared_ptr<BaseViewModel>& viewModel, bool /*unloadAsset*/) {
    // Keeps the controller alive to the end of the call, even if something that runs during the
    // close calls Clear().
    auto hold = shared_from_this();
    bool closed = false;
    for (size_t i = 0; viewModel && i < loadedView_.size(); ++i) {
        Ref<BaseView> view = loadedView_[i];
        if (!view) continue;
        if (view->ViewModel() == viewModel) {
            RemoveChildView(*view);
            std::erase(loadedView_, view);
            viewModel->Close();
            std::erase_if(loadedView_, [](auto& open) { return !open; });
            return true;
        }
        for (auto& child : view->ChildViewList) {
            if (!child || child->ViewModel() != viewModel) continue;
            RemoveChildView(*view);
            closed = true;
            // RemoveChildView has emptied the list that this loop walks, so the loop must not go
            // on.
            break;
        }
    }
    return closed;
}

// Closes from the bottom up: if the view has child B and B has child C, C closes first, then B.
// The view itself is left to the caller. The list is taken out first, so changes to it during a
// close do not disturb the loop.
void UIViewController::RemoveChildView(BaseView& view) {
    for (auto& child : std::exchange(view.ChildViewList, {})) {
        if (!child) continue;
        if (!child->ChildViewList.empty()) RemoveChildView(*child);
        if (auto viewModel = child->ViewModel()) viewModel->Close();
    }
}

void UIViewController::CloseAll(const std::function<bool(BaseView&)>& matches) {
    auto hold = shared_from_this();
    // Walks a copy, because closing one view can change loadedView_.
    for (auto& view : std::vector(loadedView_)) {
        if (!view || !matches(*view)) continue;
        std::erase(loadedView_, view);
        for (auto& child : std::exchange(view->ChildViewList, {})) {
            if (auto viewModel = child ? child->ViewModel() : nullptr) viewModel->Close();
        }
        // Checked once more, as closing the children may have taken the view along.
        if (auto viewModel = view ? view->ViewModel() : nullptr) viewModel->Close();
    }
}

void UIViewController::Unregister(ViewActions& actions, std::type_index type, const ViewAction& action) {
    auto chain = actions.find(type);
    if (chain == actions.end() || !action) return;
    // Removes only the latest equal action: from A, B, A it leaves A, B. The base() of the next
    // reverse iterator points to the very element found.
    auto last = std::find(chain->second.rbegin(), chain->second.rend(), action);
    if (last != chain->second.rend()) chain->second.erase(std::next(last).base());
}

// Takes the list by value, so an action may register or unregister others while it runs.
static void RunAll(std::vector<UIViewController::ViewAction> actions, BaseView& view) {
    for (auto& action : actions) Guarded([&] { action(&view); });
}
void UIViewController::DoRegisteredOpenAction(BaseView& view) {
    if (auto chain = onViewOpenAction_.find(typeid(view)); chain != onViewOpenAction_.end())
        RunAll(chain->second, view);
}
void UIViewController::DoRegisteredCloseAction(BaseView& view) {
    if (auto chain = onViewCloseAction_.find(typeid(view)); chain != onViewCloseAction_.end()) {
        RunAll(chain->second, view);
    }
}

void UIViewController::SetTopBottomOffSet(float top, float bottom) {
    topOffset_ = top;
    bottomOffset_ = bottom;
}

std::string UIViewController::GetTimeDisplay(TimeSpan time) {
    return ServiceManager::Instance()->LocalizationService->TimeLeft(time);
}
