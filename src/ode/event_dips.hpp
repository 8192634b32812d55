// The search for close pairs of events: a function that comes down to zero, or beyond it and back, between two points at
// which its sign is the same. Parabolas through its latest samples tell where that may be.
#pragma once

#include <initializer_list>

#include "ode/event_record.hpp"

namespace xel::ode {

class DipSearch {
public:
    explicit DipSearch(const EventContext& context)
        : x_(context), e_(context.e), i_(context.i), s_(context.s), d_(context.s.dips)
    {
    }

    // Takes the left end of function k into its history.
    void remember(Integer k);

    // Looks at all functions up to s.tend. Where one changes its sign the end moves there, and root_found says so;
    // intervals in which one may touch zero become candidates. The request is event as long as a value is needed.
    AdamsRequest begin();
    AdamsRequest take(double value);
    // The same for functions whose samples are all there.
    AdamsRequest analyse();
    bool is_analysing() const
    {
        return EventStage{s_.stage} >= EventStage::at_vertex && EventStage{s_.stage} <= EventStage::halfway;
    }

private:
    struct Sample {
        double t, g;
    };
    // The numbers of a function's samples, in some order.
    struct Order {
        Integer first, second, third;
    };

    // Samples
    bool needs_samples() const;
    AdamsRequest space_next();
    AdamsRequest probe();
    AdamsRequest take_probe(double value);
    void set_spacing(double spacing);
    AdamsRequest sample_next();
    AdamsRequest take_sample(double value);

    // One function: cycles of a parabola and trials around its zeros or its vertex
    AdamsRequest next_function();
    AdamsRequest go_on(EventStage stage, double value);
    void start_function();
    AdamsRequest cycle();
    bool fit_parabola();
    AdamsRequest choose_trials();
    AdamsRequest try_around_vertex();
    AdamsRequest look_farther(double from, bool may_stop);
    AdamsRequest take_vertex(double value);
    AdamsRequest try_points(Integer configuration, std::initializer_list<double> points);
    AdamsRequest try_secants();
    void accept(double point, double shift);
    AdamsRequest next_trial();
    AdamsRequest take_trial(double value);
    AdamsRequest judge_vertex();
    void record_candidate(double shift);
    bool comes_back_to_last_root();
    AdamsRequest sample_ahead(bool forced);
    AdamsRequest refine();
    AdamsRequest refine_at(Integer slot, bool is_refined, std::initializer_list<double> points);
    AdamsRequest next_refinement();
    AdamsRequest end_cycle();
    AdamsRequest end_cycles();

    AdamsRequest ask(double t, EventStage stage) const { return x_.ask(d_.k, t, stage); }
    bool is_event(double t, double value);

    std::ptrdiff_t place(Integer slot) const { return 3 * std::ptrdiff_t{d_.k} + slot; }
    Sample sample(Integer slot) const { return {e_.hist_t[place(slot)], e_.hist_g[place(slot)]}; }
    void put(Integer slot, double t, double g);
    void put_next(double t, double g);
    void replace_earliest(double t, double g);
    template <class Before>
    Order sorted(const Before& before) const;
    Order by_time() const;
    Order by_size() const;
    double largest_size() const { return std::fabs(sample(by_size().third).g); }
    double secant(Integer p, Integer q) const;

    double origin() const { return e_.t_left[d_.k]; }
    double ahead(double t) const { return (t - origin()) * i_.t_dir; }
    bool lies_inside(double t) const { return ahead(t) > 0.0 && x_.is_before(t, s_.tend); }
    bool is_last_root(Integer k) const { return k == x_.out.index - 1; }
    bool had_event_lately() const { return is_last_root(d_.k) || d_.k == i_.prev_index - 1; }

    const EventContext& x_;
    const EventArrays& e_;
    Xel_Adams_Events& i_;
    Xel_Adams_Scan& s_;
    Xel_Adams_Dips& d_;
};

}  // namespace xel::ode
