// The sheets of the catalogue in the order in which they need each other: products, which are marked with what earlier
// sheets say of them, come last.
#pragma once

#include <map>

#include "data/Career.h"
#include "data/Category.h"
#include "data/ContestGoal.h"
#include "data/Deal.h"
#include "data/GeneralConfig.h"
#include "data/Level.h"
#include "data/Product.h"
#include "data/builder/CsvImporter.h"

namespace Kovrel::KVS::DB {

class CatalogueSheets {
public:
    static constexpr int Count = 27;

    explicit CatalogueSheets(CSVImporters::BuildContext& build) : build_(build) {}
    void CreateTables();
    void Import();

    std::vector<std::string> Keys;
    std::vector<Popup> PopupList;
    std::vector<InboxMsg> InboxMsgList;

private:
    using Sheet = CSVImporters::CsvImporter;
    using Layers = std::map<int, std::vector<int>>;

    // A sheet whose columns are the members of its rows.
    template <class T>
    void ImportPlain(const char* sheet);
    // What players pay for has a price and gives them something.
    void Check(Sheet& sheet, const IAP& pack);
    void Check(Sheet& sheet, const Convertion& exchange);
    void Check(Sheet& sheet, const Deal& deal);
    void ImportLayers(const char* sheet, const char* owner, Layers& layers);
    void ImportLayerList();
    void ImportColorTags();
    void ImportFeatureTags();
    void ImportMetaCategories();
    void ImportCategories();
    void ImportGeneralConfig();
    void ImportAnimations();
    void ImportItems();
    void SetItemLayers();
    void ImportContests();
    void ImportCareers();
    void ImportCareerRequirements();
    void ImportLevels();
    void ImportPopups();
    void ImportInboxMsgs();
    void ImportDealContents();
    void ImportContestGoals();
    void ImportProducts();

    void SetupItemTagging(Sheet& sheet, Product& product) const;
    std::string GetAssetTypeString(int itemId, int categoryId) const;

    CSVImporters::BuildContext& build_;
    std::map<std::string, bool> skus_;  // of the app store's packs: may a deal be sold as this one?
    Layers textureLayers_, templateLayers_;
    std::map<int, int> renderQueues_;                                      // by layer
    std::map<std::string, int> colorTags_, featureTags_, metaCategories_;  // ids by display name
    std::map<int, int> categories_;                                        // meta category by category
    std::map<int, Item> items_;
    std::map<int, int> awards_, dealContents_, goals_;  // contest, deal and goal by the product that they give
};

}  // namespace Kovrel::KVS::DB
