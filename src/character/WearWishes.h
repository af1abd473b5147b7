// What the player asks the avatar to wear while the files for it are still on their way. Whatever comes last, she ends
// up in what she would wear had everything been there at once: the newest wish wins.
#pragma once

#include "character/EquipmentController.h"

// All that the player chooses for her.
struct CharacterLook {
    using Product = ::EquipmentController::ProductPtr;
    using Products = ::EquipmentController::Products;

    // What went off for a piece of another kind, as curls do for a hat, or for one that she only tries on.
    struct Displaced {
        Product Piece;
        int For;
    };

    Products ProductList;
    Product Pose, Expression;
    std::vector<Displaced> Waiting;  // until that piece is taken off again

    static int IdOf(const Product& product);            // 0 for none
    static CharacterLook Of(const Products& products);  // with the first pose and the first expression among them
    bool IsSame(const CharacterLook& other) const;

    // By the rules of what goes together.
    void PutOn(const Product& product, const Products& defaultItems);
    void TakeOff(const Product& product, const Products& defaultItems);
};

class WearWishes {
public:
    using Product = CharacterLook::Product;
    using Products = CharacterLook::Products;

    // `now` is what she wears. The number of the wish: `product` comes on, or goes off when she would be wearing it.
    int Ask(const CharacterLook& now, const Product& product, const Products& defaultItems);
    // In place of everything, also of all wishes before.
    int Ask(const CharacterLook& now, const CharacterLook& outfit);
    bool TakesOff(int wish) const;

    // Its files are there: what she wears now. None when that changes nothing any more, or nobody wants it.
    std::optional<CharacterLook> Grant(int wish, const CharacterLook& now);
    void Drop(int wish);  // they can't be had
    void Forget() { wishes_.clear(); }
    // She was dressed otherwise meanwhile; what is on its way comes on top of it.
    void StartFrom(const CharacterLook& now);

private:
    struct Wish {
        int Number;
        CharacterLook::Product Product;  // none: a whole outfit
        CharacterLook Outfit;
        bool On = true, Here = false;
    };
    int Add(Wish wish);
    std::vector<Wish>::iterator Find(int wish);
    void Apply(const Wish& wish, CharacterLook& look) const;
    void Settle();

    CharacterLook from_;        // before the first of them
    std::vector<Wish> wishes_;  // from the oldest that is still on its way
    Products defaultItems_;
    int last_ = 0;
};
