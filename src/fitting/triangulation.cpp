// Delaunay triangulations, point by point (C. L. Lawson), in the order of the data: it decides between the diagonals of
// four points on a circle.
#include "fitting/triangulation.hpp"

#include <algorithm>
#include <cstdint>
#include <limits>

#include "frame/number_sort.hpp"
#include "frame/workspace.hpp"

namespace xel::fitting {
namespace {

constexpr Integer outside = -1;  // the vertex that triangles beyond the border have, so that every edge has two sides

struct Triangle {
    Integer v[3];     // counterclockwise
    Integer next[3];  // across the edge opposite to each vertex

    int place_of(Integer vertex) const { return vertex == v[0] ? 0 : vertex == v[1] ? 1 : 2; }
    int place_of_next(Integer triangle) const { return triangle == next[0] ? 0 : triangle == next[1] ? 1 : 2; }
    bool is_outside() const { return v[0] == outside || v[1] == outside || v[2] == outside; }
};

// For each point one that is added before it and lies near: a start for the walk to its triangle. Such points are the
// neighbours along a curve that takes one square of the plane after the other, in each square one quarter after the
// other, down to single points, however densely they lie (G. M. Morton, 1966).
class EarlierNeighbours {
public:
    EarlierNeighbours(std::ptrdiff_t m, const Point* points) : previous_(m)
    {
        const Workspace<Stop> curve(m);
        const Workspace<Integer> next(m);
        is_complete_ = points != nullptr && previous_ && curve && next;
        if (!is_complete_) return;

        place_on_curve(m, points, curve);
        for (std::ptrdiff_t i = 0; i < m; ++i) {
            previous_[curve[i].k] = i > 0 ? curve[i - 1].k : outside;
            next[curve[i].k] = i + 1 < m ? curve[i + 1].k : outside;
        }
        // The last point leaves the curve first, so that the neighbours of each are earlier ones.
        for (std::ptrdiff_t k = m - 1; k > 0; --k) {
            const Integer before = previous_[k], after = next[k];
            if (before != outside) next[before] = after;
            if (after != outside) previous_[after] = before;
            const auto distance = [&](Integer i) {
                const double x = points[i].x - points[k].x, y = points[i].y - points[k].y;
                return x * x + y * y;
            };
            if (before == outside || (after != outside && distance(after) < distance(before))) previous_[k] = after;
        }
    }
    explicit operator bool() const { return is_complete_; }
    Integer of(Integer k) const { return previous_[k]; }

private:
    // A point, whose place counts in the smallest squares.
    struct Stop {
        std::int64_t x, y;
        Integer k;

        // Decided by the coordinate that has the highest binary digit in which they differ.
        bool operator<(const Stop& other) const
        {
            const std::int64_t in_x = x ^ other.x, in_y = y ^ other.y;
            return in_x < in_y && in_x < (in_x ^ in_y) ? y < other.y : x < other.x;
        }
    };
    static void place_on_curve(std::ptrdiff_t m, const Point* points, Stop* curve)
    {
        Point low = points[0], high = low;
        for (std::ptrdiff_t k = 1; k < m; ++k) {
            low = {std::min(low.x, points[k].x), std::min(low.y, points[k].y)};
            high = {std::max(high.x, points[k].x), std::max(high.y, points[k].y)};
        }
        const double side = std::max({high.x - low.x, high.y - low.y, std::numeric_limits<double>::min()});
        const auto place = [side](double x) { return static_cast<std::int64_t>(x / side * 0x1p62); };
        for (std::ptrdiff_t k = 0; k < m; ++k)
            curve[k] = {place(points[k].x - low.x), place(points[k].y - low.y), static_cast<Integer>(k)};
        sort_numbers(curve, curve + m);
    }

    Workspace<Integer> previous_;
    bool is_complete_;
};

// Products of lengths neither overflow nor underflow in a unit near the largest coordinate.
Point* scaled_points(std::ptrdiff_t m, const double* x, const double* y)
{
    Point* const points = allocate<Point>(m);
    if (points == nullptr) return nullptr;
    double largest = 0.0;
    for (std::ptrdiff_t k = 0; k < m; ++k) largest = std::max({largest, std::fabs(x[k]), std::fabs(y[k])});
    const int shift = largest > 0.0 ? -std::ilogb(largest) : 0;
    for (std::ptrdiff_t k = 0; k < m; ++k) points[k] = {std::scalbn(x[k], shift), std::scalbn(y[k], shift)};
    return points;
}

class Builder {
public:
    Builder(std::ptrdiff_t m, const double* x, const double* y)
        : m_(m), points_(scaled_points(m, x, y)), neighbours_(m, points_), triangles_(2 * m), triangle_at_(m), line_(m)
    {
    }
    explicit operator bool() const { return points_ && neighbours_ && triangles_ && triangle_at_ && line_; }

    TriangulationOutcome build();
    void write(Integer* neighbours, Integer* ends) const;

private:
    Point at(Integer k) const { return points_[k]; }
    int side(Integer a, Integer b, Integer c) const { return orientation(at(a), at(b), at(c)); }

    void note_same(Integer i, Integer j);
    Integer begin_with_line();
    void build_fan(Integer count, Integer apex);
    Integer find(Integer k) const;
    void add(Integer k);
    void split(Integer t, Integer k);
    bool is_to_flip(Integer a, Integer b, Integer k, Integer opposite) const;
    bool flip(Integer t);
    void replace_next(Integer t, Integer from, Integer to)
    {
        triangles_[t].next[triangles_[t].place_of_next(from)] = to;
    }

    std::ptrdiff_t m_;
    Workspace<Point> points_;
    EarlierNeighbours neighbours_;
    Workspace<Triangle> triangles_;
    Workspace<Integer> triangle_at_;  // one of those at each point
    Workspace<Integer> line_;
    Integer count_ = 0;
    Integer same_i_ = outside, same_j_ = outside;
};

void Builder::note_same(Integer i, Integer j)
{
    if (same_i_ != outside && same_i_ <= i) return;
    same_i_ = i;
    same_j_ = j;
}

// Collects the leading points that lie on one line, in its order, and returns the first one beside it; m if there is
// none.
Integer Builder::begin_with_line()
{
    const Integer m = static_cast<Integer>(m_);
    Integer second = 1;
    while (second < m && at(second) == at(0)) ++second;
    Integer apex = second + 1;
    while (apex < m && side(0, second, apex) == 0) ++apex;
    if (apex >= m) return m;

    const auto before = [&](Integer i, Integer j) {
        const Point a = at(i), b = at(j);
        return a.x != b.x ? a.x < b.x : a.y != b.y ? a.y < b.y : i < j;
    };
    for (Integer i = 0; i < apex; ++i) line_[i] = i;
    std::sort(line_.data(), line_ + apex, before);
    Integer count = 1;
    for (Integer i = 1; i < apex; ++i) {
        if (at(line_[i]) == at(line_[count - 1])) note_same(line_[count - 1], line_[i]);
        else line_[count++] = line_[i];
    }
    if (side(line_[0], line_[count - 1], apex) < 0) std::reverse(line_.data(), line_ + count);
    build_fan(count, apex);
    return apex;
}

// The triangles from each piece of the line to the apex on its left, and those outside.
void Builder::build_fan(Integer count, Integer apex)
{
    const Integer inner = count - 1, border = count + 1;
    const auto beyond = [&](Integer edge) { return inner + (edge + border) % border; };  // the border's edge, from 0
    for (Integer i = 0; i < inner; ++i)
        triangles_[i] = {{line_[i], line_[i + 1], apex},
                         {i + 1 < inner ? i + 1 : beyond(count - 1), i > 0 ? i - 1 : beyond(count), beyond(i)}};
    for (Integer edge = 0; edge < border; ++edge) {
        const Integer from = edge < count ? line_[edge] : apex;
        const Integer to = edge + 1 < count ? line_[edge + 1] : edge + 1 == count ? apex : line_[0];
        const Integer within = edge < inner ? edge : edge == inner ? inner - 1 : 0;
        triangles_[beyond(edge)] = {{to, from, outside}, {beyond(edge - 1), beyond(edge + 1), within}};
    }
    count_ = inner + border;
    std::fill_n(triangle_at_.data(), apex, 0);  // those that are the same as others, too
    for (Integer t = 0; t < count_; ++t)
        for (const Integer v : triangles_[t].v)
            if (v != outside) triangle_at_[v] = t;
}

// The triangle that point k lies in, or one outside whose edge it lies beyond or on.
Integer Builder::find(Integer k) const
{
    Integer t = triangle_at_[neighbours_.of(k)], from = outside;
    if (triangles_[t].is_outside()) t = triangles_[t].next[triangles_[t].place_of(outside)];
    // A walk towards the point doesn't come back in a Delaunay triangulation. Should rounding have spoiled that, each
    // triangle is looked at in turn.
    for (Integer step = 0, scanned = 0; scanned < count_; ++step) {
        const Triangle& triangle = triangles_[t];
        if (triangle.is_outside()) return t;
        int border = -1, i = 0;
        for (; i < 3; ++i) {
            if (triangle.next[i] == from) continue;
            const int turn = side(triangle.v[(i + 1) % 3], triangle.v[(i + 2) % 3], k);
            if (turn < 0) break;
            if (turn == 0 && triangles_[triangle.next[i]].is_outside()) border = i;
        }
        if (i == 3) return border < 0 ? t : triangle.next[border];
        from = t;
        t = triangle.next[i];
        if (step < count_) continue;
        from = outside;
        do t = scanned++;
        while (scanned < count_ && triangles_[t].is_outside());
    }
    return t;
}

void Builder::split(Integer t, Integer k)
{
    const Triangle old = triangles_[t];
    const Integer second = count_++, third = count_++;
    const auto [a, b, c] = old.v;
    triangles_[t] = {{a, b, k}, {second, third, old.next[2]}};
    triangles_[second] = {{b, c, k}, {third, t, old.next[0]}};
    triangles_[third] = {{c, a, k}, {t, second, old.next[1]}};
    replace_next(old.next[0], t, second);
    replace_next(old.next[1], t, third);
    for (const Integer now : {t, second, third})
        for (const Integer v : triangles_[now].v)
            if (v != outside) triangle_at_[v] = now;
}

// Whether the edge from a to b is to give way to one from k to the point on its other side.
bool Builder::is_to_flip(Integer a, Integer b, Integer k, Integer opposite) const
{
    if (opposite == outside) return false;
    // At the border: whether k sees the next edge of it.
    if (a == outside) return side(opposite, b, k) > 0;
    if (b == outside) return side(a, opposite, k) > 0;

    const Point p = at(a), q = at(b), u = at(k);
    const bool on_edge = (q.x - u.x) * (p.x - u.x) + (q.y - u.y) * (p.y - u.y) < 0.0 && side(a, b, k) <= 0;
    if (!on_edge && !exceed_two_right_angles(p, q, u, at(opposite))) return false;
    // Rounding must not fold the triangles over.
    return side(a, opposite, k) > 0 && side(opposite, b, k) > 0;
}

// Looks at the edge of t = (a, b, k) opposite to k. If it gives way, t becomes (a, opposite, k).
bool Builder::flip(Integer t)
{
    const Triangle old = triangles_[t];
    const auto [a, b, k] = old.v;
    const Integer other = old.next[2];
    const Triangle neighbour = triangles_[other];
    const int place = neighbour.place_of_next(t);
    const Integer opposite = neighbour.v[place];
    if (!is_to_flip(a, b, k, opposite)) return false;

    const Integer beside_a = neighbour.next[(place + 1) % 3], beside_b = neighbour.next[(place + 2) % 3];
    triangles_[t] = {{a, opposite, k}, {other, old.next[1], beside_a}};
    triangles_[other] = {{opposite, b, k}, {old.next[0], t, beside_b}};
    replace_next(beside_a, other, t);
    replace_next(old.next[0], t, other);
    if (a != outside) triangle_at_[a] = t;
    if (b != outside) triangle_at_[b] = other;
    triangle_at_[opposite] = t;
    triangle_at_[k] = t;
    return true;
}

void Builder::add(Integer k)
{
    Integer t = find(k);
    for (const Integer v : triangles_[t].v)
        if (v != outside && at(v) == at(k)) {
            triangle_at_[k] = t;
            return note_same(v, k);
        }
    split(t, k);
    // Once around the new point.
    const Integer first = triangles_[t].v[0];
    for (bool is_last = false; !is_last;) {
        while (flip(t)) {
        }
        is_last = triangles_[t].v[1] == first;
        t = triangles_[t].next[0];
    }
}

TriangulationOutcome Builder::build()
{
    const Integer apex = begin_with_line();
    if (apex == m_) return {Triangulated::collinear};
    for (Integer k = apex + 1; k < m_; ++k) add(k);
    if (same_i_ != outside) return {Triangulated::not_unique, same_i_, same_j_};
    return {Triangulated::done};
}

void Builder::write(Integer* neighbours, Integer* ends) const
{
    std::ptrdiff_t length = 0;
    for (Integer k = 0; k < m_; ++k) {
        const std::ptrdiff_t start = length;
        std::ptrdiff_t border = -1;
        Integer t = triangle_at_[k];
        do {
            const Triangle& triangle = triangles_[t];
            const int place = triangle.place_of(k);
            const Integer neighbour = triangle.v[(place + 1) % 3];
            if (neighbour == outside) border = length;
            neighbours[length++] = neighbour + 1;
            t = triangle.next[(place + 1) % 3];
        } while (t != triangle_at_[k]);
        if (border >= 0) std::rotate(neighbours + start, neighbours + border + 1, neighbours + length);
        ends[k] = static_cast<Integer>(length);
    }
}

bool holds(const Triangulation& all, const Place& triangle, Point p)
{
    const Point a = all.at(triangle.a), b = all.at(triangle.b), c = all.at(triangle.c);
    return orientation(a, b, p) >= 0 && orientation(b, c, p) >= 0 && orientation(c, a, p) >= 0;
}

// The nearest one among start and a few nodes all over the data: some m^(1/3), so that looking at them takes about as
// long as the walk that is left (E. P. Muecke, I. Saias and B. Zhu, 1999).
Integer nearer_start(const Triangulation& all, Point p, Integer start)
{
    const auto distance = [&](Integer k) { return std::hypot(all.at(k).x - p.x, all.at(k).y - p.y); };
    const auto stride = static_cast<Integer>(std::pow(static_cast<double>(all.m), 2.0 / 3.0)) + 1;
    double least = distance(start);
    for (std::ptrdiff_t k = 1; k <= all.m; k += stride) {
        const double length = distance(static_cast<Integer>(k));
        if (!(length < least)) continue;
        least = length;
        start = static_cast<Integer>(k);
    }
    return start;
}

// For walks that don't end.
Place search_all(const Triangulation& all, Point p)
{
    for (Integer k = 1; k <= all.m; ++k)
        for (const Integer* next = all.begin(k); next + 1 < all.end(k) && next[1] != 0; ++next)
            if (holds(all, {k, next[0], next[1]}, p)) return {k, next[0], next[1]};
    return {0, 0, 0};
}

}  // namespace

bool exceed_two_right_angles(Point p, Point q, Point u, Point v)
{
    const double cosine_u = (q.x - u.x) * (p.x - u.x) + (q.y - u.y) * (p.y - u.y);
    const double cosine_v = (p.x - v.x) * (q.x - v.x) + (p.y - v.y) * (q.y - v.y);
    if (cosine_u >= 0.0 && cosine_v >= 0.0) return false;
    if (cosine_u < 0.0 && cosine_v < 0.0) return true;
    const double sine_u = (p.x - u.x) * (q.y - u.y) - (q.x - u.x) * (p.y - u.y);
    const double sine_v = (q.x - v.x) * (p.y - v.y) - (p.x - v.x) * (q.y - v.y);
    return sine_u * cosine_v + sine_v * cosine_u < 0.0;
}

TriangulationOutcome triangulate(std::ptrdiff_t m, const double* x, const double* y, Integer* neighbours, Integer* ends)
{
    if (6 * m > std::numeric_limits<Integer>::max()) return {Triangulated::no_memory};
    Builder builder(m, x, y);
    if (!builder) return {Triangulated::no_memory};
    const TriangulationOutcome outcome = builder.build();
    if (outcome.code == Triangulated::done) builder.write(neighbours, ends);
    return outcome;
}

// It stands before v among the neighbours of u, and after u among those of v. One of them may have very many.
Integer Triangulation::across(Integer u, Integer v) const
{
    if (end(u) - begin(u) <= end(v) - begin(v)) {
        const Integer* const place = std::find(begin(u), end(u), v);
        return place == begin(u) ? end(u)[-1] : place[-1];
    }
    const Integer* const place = std::find(begin(v), end(v), u);
    return place + 1 == end(v) ? *begin(v) : place[1];
}

Place locate(const Triangulation& all, Point p, Integer start)
{
    constexpr int short_walk = 10;
    const auto triangle_at = [&](Integer k) { return Place{k, all.begin(k)[0], all.begin(k)[1]}; };
    Place now = triangle_at(start);
    for (std::ptrdiff_t step = 0; step < 2 * all.m + short_walk; ++step) {
        const bool starts = step == 0 || step == short_walk;
        if (step == short_walk) now = triangle_at(nearer_start(all, p, now.a));
        // Each new triangle lies beyond the edge from b to a, which needs no second look.
        const auto leave = [&](Integer u, Integer v) {
            if (orientation(all.at(u), all.at(v), p) >= 0) return false;
            now = {v, u, all.across(u, v)};
            return true;
        };
        const auto [a, b, c] = now;
        if (!leave(b, c) && !leave(c, a) && (!starts || !leave(a, b))) return now;
        if (now.c == 0) return {now.b, now.a, 0};
    }
    return search_all(all, p);
}

}  // namespace xel::fitting
