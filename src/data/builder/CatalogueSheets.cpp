#include "data/builder/CatalogueSheets.h"

#include "data/Ids.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace Kovrel::KVS::DB {

using CSVImporters::CellError;
using engine::Format;
using engine::Log;

namespace {
std::string SheetName(const std::string& table) {
    return "KVS Balancing - " + table + ".csv";
}

void AddName(std::map<std::string, int>& names, const std::string& name, int id) {
    if (!names.emplace(name, id).second) throw engine::ArgumentError("the name \"" + name + "\" is taken already");
}
}  // namespace

void CatalogueSheets::CreateTables() {
    auto& db = *build_.connection;
    [&]<class... Tables>(std::tuple<Tables...>*) {
        (db.CreateTable<Tables>(), ...);
    }(static_cast<
        std::tuple<Brand, Category, Item, Product, GeneralConfig, MetaCategory, ColorTag, FeatureTag,
                   AppLibrary3dLayerConflicts, Animation, IAP, Convertion, Career, CareerHint, Popup, CareerRequirement,
                   CareerCondition, DealTheme, Deal, DealContent, InboxMsg, Level, ContestGoal>*>(nullptr));
}

void CatalogueSheets::Import() {
    ImportPlain<IAP>("IAP");
    ImportLayers("AppLibrary3dTextureLayer", "AppLibrary3dTextureId", textureLayers_);
    ImportLayers("AppLibrary3dTemplateLayer", "AppLibrary3dTemplateId", templateLayers_);
    ImportLayerList();
    ImportPlain<AppLibrary3dLayerConflicts>("AppLibrary3dLayerConflicts");
    ImportPlain<Convertion>("Conversion");
    ImportColorTags();
    ImportFeatureTags();
    ImportMetaCategories();
    ImportCategories();
    ImportPlain<Brand>("Brand");
    ImportGeneralConfig();
    ImportAnimations();
    ImportItems();
    SetItemLayers();
    ImportContests();
    ImportCareers();
    ImportPlain<CareerHint>("CareerHint");
    ImportCareerRequirements();
    ImportPlain<CareerCondition>("CareerCondition");
    ImportLevels();
    ImportPopups();
    ImportInboxMsgs();
    ImportPlain<Deal>("Deal");
    ImportDealContents();
    ImportPlain<DealTheme>("DealTheme");
    ImportContestGoals();
    ImportProducts();
}

template <class T>
void CatalogueSheets::ImportPlain(const char* name) {
    Sheet sheet(build_, SheetName(name));
    sheet.Each([&] {
        T row;
        for (auto& column : SQLite::TableMapping::Of<T>().Columns) sheet.Fill(row, {column.PropertyName.c_str()});
        if constexpr (requires { Check(sheet, row); }) Check(sheet, row);
        sheet.Insert(row);
    });
}

static bool IsPrice(std::string_view dollars) {
    return engine::ReadFloat(engine::Replace(dollars, "$", "")).value_or(0) > 0;
}
void CatalogueSheets::Check(Sheet& sheet, const IAP& pack) {
    const bool deal = pack.Type == int(IAPType::DEAL);  // gives what the sheet Deal says
    sheet.Expect(IsPrice(pack.Cost), "Cost", "the pack has no price");
    sheet.Expect(deal || pack.Gain > 0, "Gain", "the pack gives nothing");
    sheet.Expect(deal || !pack.Currency.empty(), "Currency", "the pack doesn't say what it gives");
    sheet.Expect(!pack.Sku.empty(), "Sku", "the app store can't sell the pack");
    sheet.Expect(pack.Sku.empty() || skus_.emplace(pack.Sku, deal).second, "Sku",
                 "another pack is sold as \"" + pack.Sku + "\"");
}
void CatalogueSheets::Check(Sheet& sheet, const Convertion& exchange) {
    sheet.Expect(exchange.SourceAmount > 0, "SourceAmount", "the exchange has no price");
    sheet.Expect(exchange.TargetAmount > 0, "TargetAmount", "the exchange gives nothing");
}
void CatalogueSheets::Check(Sheet& sheet, const Deal& deal) {
    auto free = skus_.find(deal.Sku);
    sheet.Expect(IsPrice(deal.Price), "Price", "the deal has no price");
    sheet.Expect(free != skus_.end() && std::exchange(free->second, false), "Sku",
                 "\"" + deal.Sku + "\" is no deal of the sheet IAP, or another deal is sold as it");
}

void CatalogueSheets::ImportLayers(const char* name, const char* owner, Layers& layers) {
    Sheet sheet(build_, SheetName(name));
    sheet.Each([&] { layers[sheet.Int(owner)].push_back(sheet.Int("AppLibrary3dLayerId")); });
}

void CatalogueSheets::ImportLayerList() {
    Sheet sheet(build_, SheetName("AppLibrary3dLayerList"));
    sheet.Each([&] {
        int layer = sheet.PlainInt("AppLibrary3dLayerId");
        renderQueues_[layer] = sheet.PlainInt("RenderQueue");
    });
}

void CatalogueSheets::ImportColorTags() {
    Sheet sheet(build_, SheetName("ColorTag"));
    sheet.Each([&] {
        const std::string &id = sheet.Text("ColorTagId"), &code = sheet.Text("RGBCode");
        if (!sheet.Has("RGBCode")) throw CellError("RGB Code format error: null ->" + id);
        if (code.size() != 6) throw CellError("RGB Code format error: not 6 characters ->" + id);
        auto color = engine::Convert<engine::Color>();
        engine::Color parsed;
        if (!color.From(parsed, "#" + code)) throw CellError("RGB Code format error: no color ->" + id);
        ColorTag tag;
        sheet.Fill(tag, {"ColorTagId", "DisplayName"});
        tag.Red = parsed.r;
        tag.Green = parsed.g;
        tag.Blue = parsed.b;
        sheet.Insert(tag);
        AddName(colorTags_, tag.DisplayName, tag.ColorTagId);
    });
}

void CatalogueSheets::ImportFeatureTags() {
    Sheet sheet(build_, SheetName("FeatureTag"));
    sheet.Each([&] {
        FeatureTag tag;
        tag.FeatureTagId = sheet.ParseInt("FeatureTagId");
        tag.DisplayName = sheet.Text("DisplayName");
        sheet.Insert(tag);
        AddName(featureTags_, tag.DisplayName, tag.FeatureTagId);
    });
}

void CatalogueSheets::ImportMetaCategories() {
    Sheet sheet(build_, SheetName("MetaCat"));
    sheet.Each([&] {
        MetaCategory meta;
        meta.MetaCategoryId = sheet.ParseInt("MetaCategoryId");
        sheet.Fill(meta, {"DisplayName", "SpriteName"});
        sheet.Insert(meta);
        AddName(metaCategories_, meta.DisplayName, meta.MetaCategoryId);
    });
}

void CatalogueSheets::ImportCategories() {
    Sheet sheet(build_, SheetName("Category"));
    sheet.Each([&] {
        Category category;
        category.CategoryId = sheet.ParseInt("CategoryId");
        sheet.Fill(category, {"DisplayName", "SpriteName"});
        category.Order = sheet.ParseInt("Order");
        category.OnlyForYou = sheet.ParseInt("OnlyForYou") > 0;
        category.CanDressup = sheet.ParseInt("CanDressup") > 0;
        category.UnlockLevel = sheet.ParseInt("UnlockLevel");
        category.ParentCategoryId = sheet.ParseInt("ParentCategoryId");
        category.DressupUnlockLevel = sheet.ParseInt("DressupUnlockLevel");
        category.UITabGroup = sheet.ParseInt("UITabGroup");
        auto meta = metaCategories_.find(sheet.Text("MetaCategory"));
        if (meta != metaCategories_.end()) category.MetaCategoryId = meta->second;
        sheet.Insert(category);
        categories_[category.CategoryId] = category.MetaCategoryId;
    });
}

void CatalogueSheets::ImportGeneralConfig() {
    Sheet sheet(build_, SheetName("GeneralConfig"));
    sheet.Each([&] {
        GeneralConfig config;
        Keys.push_back(sheet.Text("Key"));
        config.GeneralConfigId = sheet.PlainInt("GeneralConfigId");
        sheet.Fill(config, {"Key", "Value"});
        sheet.Insert(config);
    });
}

void CatalogueSheets::ImportAnimations() {
    Sheet sheet(build_, SheetName("Animation"));
    sheet.Each([&] {
        Animation animation;
        animation.AnimationId = sheet.ParseInt("AnimationId");
        animation.AnimationName = sheet.Text("AnimationName");
        animation.AssetLibraryAnimationId = sheet.ParseInt("AssetLibraryAnimationId");
        sheet.Insert(animation);
    });
}

namespace {
void Validate(const Item& item) {
    static const std::set<std::string_view> JsonTypes = {"none",      "face_shape",    "skin_color",   "eye_color",
                                                         "lip_color", "eyebrow_color", "eyelash_color"};
    if (!JsonTypes.contains(item.JsonType)) throw engine::ArgumentError("Invalid JsonType = " + item.JsonType);
    if (!item.IsEfaAsset() && !item.IsJsonAsset()) throw engine::ArgumentError("Invalid AssetType = " + item.AssetType);
    if (item.IsEfaAsset() && item.AppLibrary3DAssetId == 0) {
        throw engine::ArgumentError("AppLibrary3DAssetId(EfaAssetId) can't be 0 if AssetType = " + item.AssetType);
    }
    if (item.IsJsonAsset() && (item.JsonType == "none" || item.JsonData.empty())) {
        throw engine::ArgumentError("JsonType can't be none or empty and JsonData can't be empty if AssetType = json");
    }
}
}  // namespace

void CatalogueSheets::ImportItems() {
    Sheet sheet(build_, SheetName("Item"));
    sheet.Each([&] {
        Item item;
        item.ItemId = sheet.ParseInt("ItemId");
        item.CategoryId = sheet.ParseInt("CategoryId");
        item.AppLibrary3DAssetId = sheet.ParseInt("AppLibrary3dAssetId");
        item.AppLibrary3DTextureId = sheet.ParseInt("AppLibrary3dTextureId");
        item.AppLibrary3DTemplateId = sheet.ParseInt("AppLibrary3dTemplateId");
        item.AppLibraryJsonAssetId = sheet.ParseInt("AppLibraryJsonAssetId");
        sheet.Fill(item, {"AssetType", "JsonType"});
        item.JsonData = engine::Replace(sheet.Text("JsonData"), "\\", "\"");  // spares the designers doubled quotes
        Validate(item);
        sheet.Insert(item);
        if (item.AppLibrary3DAssetId < 1 && item.AppLibraryJsonAssetId < 1) Log::Line("Fail!!!!!!!!");
    });
}

// What an item covers is known of its texture or, failing that, of its template. When it is drawn, only of the
// template.
void CatalogueSheets::SetItemLayers() {
    std::vector<std::string> withoutQueue;
    for (auto& row : build_.connection->Table<Item>().ToList()) {
        Item& item = *row;
        auto texture = textureLayers_.find(item.AppLibrary3DTextureId);
        auto shape = templateLayers_.find(item.AppLibrary3DTemplateId);
        static const std::vector<int> none;
        const auto& layers = texture != textureLayers_.end()  ? texture->second
                             : shape != templateLayers_.end() ? shape->second
                                                              : none;
        int* places[] = {&item.ConflictLayerId1, &item.ConflictLayerId2, &item.ConflictLayerId3,
                         &item.ConflictLayerId4};
        for (size_t i = 0; i < std::min(layers.size(), std::size(places)); ++i) *places[i] = layers[i];

        auto queue = renderQueues_.find(shape != templateLayers_.end() ? shape->second.front() : 0);
        std::string category = std::to_string(item.CategoryId);
        if (queue != renderQueues_.end()) {
            item.RenderQueue = queue->second;
        } else if (std::find(withoutQueue.begin(), withoutQueue.end(), category) == withoutQueue.end()) {
            withoutQueue.push_back(category);
        }
        build_.connection->Update(item);
        items_.emplace(item.ItemId, item);
    }
    Log::Write(withoutQueue.empty() ? engine::LogType::Log : engine::LogType::Warning,
               "Cat: " + engine::Join(withoutQueue, ",") + " have no render queue. Please check");
}

// Contests come from the contest server; the builder only learns which products they give away.
void CatalogueSheets::ImportContests() {
    Sheet sheet(build_, SheetName("Contest"));
    sheet.Each([&] {
        int id = sheet.ParseInt("ContestId");
        sheet.Guard([&] { return Format("contest: {0}", id); },
                    [&] { awards_.emplace(sheet.PlainInt("RewardProductID"), id); });
    });
}

void CatalogueSheets::ImportCareers() {
    Sheet sheet(build_, SheetName("Career"));
    sheet.Each([&] {
        Career career;
        career.CareerId = sheet.Int("CareerId");
        sheet.Guard(
            [&] { return Format("career: {0}", career.CareerId); },
            [&] {
                sheet.Fill(career, {"RewardProductId", "OptionalZoomLevel", "OptionalRotateAngle", "ReqTicket"});
                career.PresetCategoryString = sheet.Text("PresetCategory");
                career.PresetProductString = sheet.Text("PresetProduct");
                sheet.Fill(career, {"ResultTime"});
                sheet.Insert(career);
            });
    });
}

void CatalogueSheets::ImportCareerRequirements() {
    Sheet sheet(build_, SheetName("CareerRequirement"));
    sheet.Each([&] {
        sheet.Guard(
            [&] { return "Career id: " + sheet.Text("CareerId") + "have Exception"; },
            [&] {
                CareerRequirement row;
                sheet.Fill(row, {"CareerRequirementId", "CareerId", "requireIndex", "Description", "Quantity", "Season",
                                 "isaward", "BrandId", "BrandOrId", "MetaId", "MetaOrId", "CatSubId", "CatSubOrId",
                                 "ProductId", "ProductOrId", "ColorId", "ColorOrId", "FeatureId", "FeatureOrId"});
                sheet.Insert(row);
            });
    });
}

void CatalogueSheets::ImportLevels() {
    Sheet sheet(build_, SheetName("Level"));
    sheet.Each([&] {
        Level level;
        sheet.Guard(
            [&] { return Format("Level: {0}", level.LevelId); },
            [&] {
                sheet.Fill(level, {"LevelId", "TotalXp", "RequireXp", "RewardTicket", "RewardCoin", "RewardGem"});
                sheet.Insert(level);
            });
    });
}

void CatalogueSheets::ImportPopups() {
    Sheet sheet(build_, SheetName("Popup"));
    sheet.Each([&] {
        sheet.Guard([&] { return "popup id: " + sheet.Text("PopupId"); },
                    [&] {
                        Popup popup;
                        popup.PopupId = sheet.Int("PopupId");
                        popup.Tag = "Popup_" + sheet.Text("Tag");
                        sheet.Insert(popup);
                        PopupList.push_back(popup);
                    });
    });
}

void CatalogueSheets::ImportInboxMsgs() {
    Sheet sheet(build_, SheetName("InboxMsg"));
    sheet.Each([&] {
        sheet.Guard(
            [&] { return "InboxMsg Id: " + sheet.Text("InboxMsgId"); },
            [&] {
                InboxMsg message;
                sheet.Fill(message, {"InboxMsgId", "Coin", "Gem", "Ticket", "HasImage", "AutoShow", "KeepInInbox"});
                message.Tag = "InboxMsg_" + sheet.Text("Tag");
                sheet.Insert(message);
                InboxMsgList.push_back(message);
            });
    });
}

void CatalogueSheets::ImportDealContents() {
    Sheet sheet(build_, SheetName("DealContent"));
    std::string twice;
    sheet.Each([&] {
        DealContent content;
        sheet.Fill(content, {"DealContentId", "DealId", "ProductId"});
        sheet.Insert(content);
        if (!dealContents_.emplace(content.ProductId, content.DealId).second) {
            twice += Format("dealContent:{2}-- product id: {0} already in deal: {1}", content.ProductId, content.DealId,
                            content.DealContentId);
        }
    });
    if (!twice.empty()) Log::Line(twice);
}

void CatalogueSheets::ImportContestGoals() {
    Sheet sheet(build_, SheetName("ContestGoal"));
    std::string twice;
    sheet.Each([&] {
        ContestGoal goal;
        sheet.Guard([&] { return Format("ContestGoal: {0}", goal.ContestGoalId); },
                    [&] {
                        sheet.Fill(goal, {"ContestGoalId", "RewardCoin", "RewardGem", "RewardTicket", "RewardProduct",
                                          "ChallengeToComplete", "UnlockLevel"});
                        sheet.Insert(goal);
                        if (!goals_.emplace(goal.RewardProduct, goal.ContestGoalId).second) {
                            twice +=
                                Format("product id: {0} already in deal: {1}", goal.RewardProduct, goal.ContestGoalId);
                        }
                    });
    });
    if (!twice.empty()) Log::Warning(twice);
}

void CatalogueSheets::ImportProducts() {
    Sheet sheet(build_, SheetName("Product"));
    auto import = [&] {
        Product product;
        sheet.Fill(product, {"ProductId", "IsHidden", "BrandId", "ItemId", "AnimationId", "CategoryId"});
        auto category = categories_.find(product.CategoryId);
        if (category != categories_.end()) product.MetaCategoryId = category->second;
        sheet.Fill(product, {"Expiry", "ReleaseDate", "CurrencyTypeString"});
        if (!product.CurrencyTypeString.empty()) {
            const char* cost = product.CurrencyType() == CurrencyType::CURRENCY_GEM ? "GemCost" : "CoinCost";
            product.Amount = sheet.Int(cost);
            sheet.Expect(product.Amount > 0, cost, "the product has a currency, but no price");
        }
        product.AssetTypeString = GetAssetTypeString(product.ItemId, product.CategoryId);
        sheet.Fill(product, {"Season", "TattooUILabel", "Name", "DiscountPercent", "DiscountedCost", "SortingOrder"});
        sheet.Expect(product.Amount <= 0 || (product.DiscountedCost > 0 && product.DiscountedCost <= product.Amount),
                     "DiscountedCost", "a video would make the product free, or dearer");
        if (awards_.contains(product.ProductId)) product.Usage += Product::UsageContestAward;
        if (auto deal = dealContents_.find(product.ProductId); deal != dealContents_.end()) {
            product.Usage += Product::UsageDealProduct;
            product.DealId = deal->second;
        }
        if (goals_.contains(product.ProductId)) product.Usage += Product::UsageGoalProduct;
        SetupItemTagging(sheet, product);
        product.Beauty = sheet.IntIn(engine::Replace(sheet.Text("Beauty"), "%", ""));
        product.UnlockLevel = sheet.Int("UnlockLevel");
        sheet.Insert(product);
    };
    sheet.Each([&] {
        sheet.Guard([&] { return "Product import have exception ProductId:" + sheet.Text("ProductId"); }, import);
    });
}

void CatalogueSheets::SetupItemTagging(Sheet& sheet, Product& product) const {
    auto add = [&](const char* column, const std::map<std::string, int>& tags, const char* kind, std::string& marks) {
        if (!sheet.Has(column)) return;
        auto tag = tags.find(sheet.Text(column));
        if (tag == tags.end()) {
            throw CellError(
                Format("ProductId: {0} - {1} does not exist: {2}", product.ProductId, kind, sheet.Text(column)));
        }
        marks += AddMarks(std::to_string(tag->second));
    };
    for (auto column : {"Color1", "Color2", "Color3"}) add(column, colorTags_, "ColorTag", product.ColorTags);
    for (auto column : {"Feature1", "Feature2", "Feature3", "Feature4", "Feature5", "Feature6"}) {
        add(column, featureTags_, "FeatureTag", product.FeatureTags);
    }
}

std::string CatalogueSheets::GetAssetTypeString(int itemId, int categoryId) const {
    switch (categoryId) {
        case Category::MakeUpSetId:
        case Category::FaceShape:
        case Category::SkinTone:
        case Category::SkinType:
            return "jsonType";
        case Category::LensColorId: {
            auto item = items_.find(itemId);
            return item == items_.end() ? "" : item->second.AppLibraryJsonAssetId < 1 ? "efaType" : "jsonType";
        }
        case Category::PoseId:
            return "bodyAnimationType";
        case Category::Expression:
            return "faceAnimationType";
        default: {
            // Brows, lashes and lips have colour records beside their textures.
            auto item = items_.find(itemId);
            return item != items_.end() && item->second.IsJsonAsset() ? "jsonType" : "efaType";
        }
    }
}

}  // namespace Kovrel::KVS::DB
