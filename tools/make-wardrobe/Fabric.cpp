/*
 * Works out the colour, shine and relief of a cloth at one point from formulas, so a print can be
 * sampled anywhere without a stored picture. Weave and WeaveSoftly first take the unevenness of
 * the spot, then hand it to Woven, where the name of the print picks one branch. Thickness gives
 * the relief of the same prints and must follow their patterns: it repeats the formula for knit,
 * and for lace it calls Weave and reads the brightness. The file keeps no state of its own between
 * calls.
 */
#include "make-wardrobe/Fabric.h"

using namespace engine;

namespace wardrobe {

namespace {

float Wrap(float x) {
    // Floor rather than a cast keeps the pattern running across zero: -.25 gives .75, not -.25.
    return x - std::floor(x);
}
// 1 inside of a stripe of that share, with soft edges.
float Stripe(float x, float share, float soft = .04f) {
    // The stripe sits in the middle of its period: t is 0 at x = .5 and 1 at whole numbers, so a
    // share of .42 covers 42% of the width.
    const float t = std::abs(Wrap(x) - .5f) * 2;
    return Soft(share + soft, share - soft, t);
}

// Calls back with the place in each cell near `at` where something is drawn: its middle, a number of its own, its turn.
template <class F>
void Scatter(Vec2 at, float cell, F&& draw) {
    // The cell of the point and its eight neighbours are visited, because a shape may hang over
    // its cell's border. The order is fixed, so where two shapes overlap the same one lies on top
    // from either side.
    const Vec2 base = glm::floor(at / cell);
    for (int dy = -1; dy <= 1; ++dy) {
        for (int dx = -1; dx <= 1; ++dx) {
            const int x = int(base.x) + dx, y = int(base.y) + dy;
            // With chances from 0 to 1 a middle stays between .25 and .75 of its cell. The nearest
            // unvisited middle is then at least 1.25 cells away, which is the limit for the size
            // of a shape.
            const Vec2 middle = (Vec2(x, y) + .5f + .5f * (Vec2(Chance(x, y, 1), Chance(x, y, 2)) - .5f)) * cell;
            draw((at - middle) / cell, Chance(x, y, 3), 6.28f * Chance(x, y, 4));
        }
    }
}

Rgb Flowers(const Fabric& f, Vec2 at, float cell, int petals, bool leaves) {
    Rgb color = f.one;
    Scatter(at, cell, [&](Vec2 p, float own, float turn) {
        const float size = .62f + .38f * own, r = glm::length(p) / size, a = std::atan2(p.y, p.x) + turn;
        // The edge swings between .225 and .375 of the flower's size. The count of petals must be
        // whole, or a seam shows where atan2 jumps from pi to -pi.
        const float edge = .30f + .075f * std::cos(a * float(petals));
        if (leaves) {
            const Vec2 q(p.x * std::cos(turn) + p.y * std::sin(turn), p.y * std::cos(turn) - p.x * std::sin(turn));
            // Below 1 is inside. The absolute value of q.x makes a pair of leaves, each from .18
            // to .48 out and .085 to either side at its widest. They are laid down before the
            // petals, which cover their inner ends.
            const float leaf = std::abs(q.y) / .085f + std::pow((std::abs(q.x) - .33f) / .15f, 2.f);
            color = glm::mix(color, glm::mix(Rgb(.36f, .52f, .33f), f.two, .15f), Soft(1.15f, .95f, leaf));
        }
        const Rgb petal = f.two * (.82f + .25f * Soft(.05f, .36f, r)) * (.96f + .08f * std::cos(a * float(petals)));
        // The shading can reach 1.07 * 1.04, so a bright petal is cut to 1 before it is mixed in.
        color = glm::mix(color, glm::min(petal, Rgb(1)), Soft(edge + .012f, edge - .012f, r));
        color = glm::mix(color, Rgb(.95f, .78f, .32f), Soft(.085f, .065f, r));
    });
    return color;
}

// How uneven every cloth is, from thread to thread and from hand to hand.
struct Evenness {
    explicit Evenness(Vec2 at)
        : broad(Noise(Vec3(at.x * 3.4f, at.y * 1.3f, 2), 3) - .5f),
          light(1 + .04f * broad + .035f * (Noise(Vec3(at * 60.f, 1), 2) - .5f)) {}
    float broad, light;
};

// The first branch that fits wins, and a print without a branch, such as "plain", keeps the first
// colour. Branches change `color` for dye and `light` for relief; the two meet only in the last
// line, where the result is clamped.
Vec4 Woven(const Fabric& f, Vec2 at, float height, const Evenness& even) {
    Rgb color = f.one;
    float alpha = 1, light = even.light;
    if (f.Has({"denim"})) {
        const float thread = Wrap((at.x + at.y) * 38);
        light *= .93f + .13f * thread + .12f * (Noise(Vec3(at * Vec2(90, 12), 3)) - .5f);
        color *= 1 + .22f * Soft(.45f, .8f, Noise(Vec3(at * 1.6f, 4), 2));
    } else if (f.Has({"gingham"})) {
        const float a = Stripe(at.x * 5, .5f), b = Stripe(at.y * 5, .5f);
        // The sum is 0, 1 or 2 away from soft edges: the second colour, an even mix, or the first
        // colour where both stripes cross.
        color = glm::mix(f.two, f.one, (a + b) * .5f);
    } else if (f.Has({"check"})) {
        color = glm::mix(f.one, f.two, .55f * Stripe(at.x * 1.5f, .42f, .02f));
        color = glm::mix(color, f.two, .55f * Stripe(at.y * 1.5f, .42f, .02f));
        color = glm::mix(color, Rgb(.95f, .92f, .84f),
                         .6f * std::max(Stripe(at.x * 1.5f + .5f, .05f, .02f), Stripe(at.y * 1.5f + .5f, .05f, .02f)));
    } else if (f.Has({"dots"})) {
        // Every other row is shifted by half a cell. The lowest bit tells odd rows from even ones
        // below zero too.
        const Vec2 p = at * 3.f, q(p.x + (int(std::floor(p.y)) & 1 ? .5f : 0), p.y);
        color = glm::mix(f.one, f.two, Soft(.27f, .24f, glm::length(Vec2(Wrap(q.x), Wrap(q.y)) - .5f)));
    } else if (f.Has({"stripes"})) {
        color = glm::mix(f.one, f.two, Stripe(at.y * 2.6f, .42f));
    } else if (f.Has({"pinstripe"})) {
        color = glm::mix(f.one, f.two, .65f * Stripe(at.x * 5, .06f, .03f));
    } else if (f.Has({"houndstooth"})) {
        const Vec2 p = at * 3.2f;
        const float x = Wrap(p.x), y = Wrap(p.y);
        // Two quarters of each cell are plain, one in each colour, and the other two carry
        // diagonal bands. At x = .6, y = .2 the band value is .8, so the second colour shows.
        const bool tooth = (x < .5f) == (y < .5f) ? x < .5f : Wrap((x - y) * 2) < .5f;
        color = tooth ? f.one : f.two;
    } else if (f.Has({"floral"})) {
        color = Flowers(f, at, .62f, 5, true);
    } else if (f.Has({"tropical"})) {
        color = Flowers(f, at, 1.15f, 5, true);
    } else if (f.Has({"paisley"})) {
        Scatter(at, .7f, [&](Vec2 p, float own, float turn) {
            const float s = own > .5f ? 1.f : -1.f;
            Vec2 q(p.x * std::cos(turn) + p.y * std::sin(turn), s * (p.y * std::cos(turn) - p.x * std::sin(turn)));
            q.y += .5f * std::max(0.f, q.x) * std::max(0.f, q.x) * 3;
            // The divisor shrinks along q.x, from .25 at 0 to .11 at .5, which draws the drop to a
            // point. Its floor of .02 keeps it from reaching zero or turning negative.
            const float drop = glm::length(Vec2(q.x * .72f, q.y)) / std::max(.02f, .25f - .28f * std::max(-.2f, q.x));
            // From outside to inside the share of the second colour goes 0, 1, .2, .9: a rim, a
            // pale band and a filled heart.
            color = glm::mix(color, f.two,
                             Soft(1.04f, .96f, drop) - .8f * Soft(.80f, .74f, drop) + .7f * Soft(.45f, .38f, drop));
        });
    } else if (f.Has({"leopard"})) {
        Scatter(at, .34f, [&](Vec2 p, float own, float turn) {
            const float r = glm::length(p * Vec2(1, 1.25f)), a = std::atan2(p.y, p.x) + turn;
            const float ring = Soft(.10f, .06f, std::abs(r - .27f + .05f * std::sin(a * 3 + own * 9)));
            color = glm::mix(color, f.one * .72f, Soft(.26f, .2f, r));
            color = glm::mix(color, f.two, ring * Soft(-.75f, -.45f, std::cos(a * 2)));
        });
    } else if (f.Has({"gradient"})) {
        color = glm::mix(f.two, f.one, Soft(.08f, .85f, height + .05f * even.broad));
    } else if (f.Has({"tie-dye"})) {
        const float rings = Noise(Vec3(at * 1.5f, 6), 3) + .18f * std::sin(glm::length(at - Vec2(0, height)) * 9);
        color = glm::mix(f.one, f.two, Soft(.42f, .62f, rings));
    } else if (f.Has({"lace", "crochet"})) {
        const float cell = f.print == "lace" ? .22f : .30f;
        const Vec2 p = at / cell, q(p.x + (int(std::floor(p.y)) & 1 ? .5f : 0), p.y);
        const Vec2 c = Vec2(Wrap(q.x), Wrap(q.y)) - .5f;
        const float r = glm::length(c), a = std::atan2(c.y, c.x), flower = .32f + .07f * std::cos(a * 6);
        // Only the light changes here, and Thickness depends on that: a new brightness for lace
        // also changes its relief.
        const float thread = Soft(flower + .05f, flower - .02f, r);
        light *= .70f + .36f * thread - .16f * Soft(.09f, .05f, r);
    } else if (f.Has({"knit"})) {
        const Vec2 p = at * Vec2(9, 12);
        // The offset by distance from the middle of the column bends the rows into V-shaped
        // stitches. Thickness has the same line, and both must change together or light and relief
        // drift apart.
        const float v = Wrap(p.y + std::abs(Wrap(p.x) - .5f) * 1.2f);
        light *= .80f + .26f * Soft(0, .5f, .5f - std::abs(v - .5f)) + .08f * std::cos((Wrap(p.x) - .5f) * 6.28f);
    } else if (f.Has({"wool", "felt", "velvet", "suede"})) {
        light *= 1 + .16f * (Noise(Vec3(at * 28.f, 7), 3) - .5f);
    } else if (f.Has({"satin", "metal", "gloss"})) {
        alpha = f.print == "metal" ? .76f : .80f;
    } else if (f.Has({"leather"})) {
        light *= 1 + .10f * (Noise(Vec3(at * 34.f, 10)) - .5f);
        alpha = .84f;
    } else if (f.Has({"glitter"})) {
        // Round grains, a few of which catch the light.
        light *= .58f + .24f * Noise(Vec3(at * 30.f, 11));
        Scatter(at, .07f, [&](Vec2 p, float own, float) {
            const float grain = Soft(.52f, .32f, glm::length(p));
            light *= 1 + grain * (.18f + .55f * own);
            color = glm::mix(color, Rgb(1), .9f * grain * Soft(.82f, .96f, own));
        });
    } else if (f.Has({"straw", "canvas", "thread"})) {
        const Vec2 p = at * (f.print == "canvas" ? 26.f : 13.f);
        const bool over = (int(std::floor(p.x)) + int(std::floor(p.y))) & 1;
        // Squares alternate like a chessboard between threads running across and up. The sine
        // darkens both ends of each thread, where it dips under its neighbour.
        const float t = over ? Wrap(p.x) : Wrap(p.y);
        light *= (f.print == "canvas" ? .92f : .74f) + (f.print == "canvas" ? .1f : .32f) * std::sin(t * 3.14f);
    } else if (f.Has({"tortoise"})) {
        color = glm::mix(f.one, f.one * .28f, Soft(.42f, .6f, Noise(Vec3(at * 9.f, 12), 2)));
    }
    return Vec4(glm::clamp(color * light, Rgb(0), Rgb(1)), alpha);
}

}  // namespace

Vec4 Weave(const Fabric& f, Vec2 at, float height) {
    return Woven(f, at, height, Evenness(at));
}
Vec4 WeaveSoftly(const Fabric& f, Vec2 at, float height) {
    // Taken once for all five looks, which saves the noise and keeps the fine grain from being
    // blurred with the print.
    const Evenness even(at);
    Vec4 sum(0);
    for (Vec2 off : {Vec2(0), Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)})
        sum += Woven(f, at + off * .0055f, height, even);
    return sum / 5.f;
}

float Thickness(const Fabric& f, Vec2 at) {
    if (f.Has({"knit"})) {
        const Vec2 p = at * Vec2(9, 12);
        const float v = Wrap(p.y + std::abs(Wrap(p.x) - .5f) * 1.2f);
        // This runs from about -.0064 to .0224, so the grooves between columns lie below the plain
        // surface.
        return .016f * (Soft(0, .5f, .5f - std::abs(v - .5f)) + .4f * std::cos((Wrap(p.x) - .5f) * 6.28f));
    }
    if (f.Has({"wool", "felt"})) return .012f * Noise(Vec3(at * 24.f, 3));
    if (f.Has({"leather"})) return .006f * Noise(Vec3(at * 26.f, 4));
    // White replaces both colours so that only the pattern counts, not the dye. Weave clamps to 1,
    // so the relief is .014 at most.
    if (f.Has({"lace", "crochet"})) return .014f * Grey(Rgb(Weave({f.print, Rgb(1), Rgb(1)}, at, 0)));
    return 0;
}

}  // namespace wardrobe
