// The search for close pairs of events: a function that comes down to zero, or beyond it and back, between two points
// at which its sign is the same.
//
// Three samples of each function stay from step to step, its history. The parabola through them tells where the
// function may reach zero; the values at such trials replace the oldest samples, and the next parabola knows more.
// Every value meets is_event first: a zero or the other sign ends the interval there, and with it the search in this
// function.
//
//   remember          puts the left end into the history, and rejects one whose samples_crowd
//   space_next        gives functions without a history a spacing for two more samples, which sample_next takes
//   next_function     goes through the functions; each gets one cycle after the other:
//     fit_parabola      where it can't be told from rounding errors, the series of cycles ends
//     choose_trials     by its shape, in this order:
//       try_end_of_arch     g lies on an arch that stands on zero: where that ends
//       look_beyond_dip     two samples or more have passed the vertex: around it, or farther ahead
//       try_between_zeros   it dips through zero
//       try_minimum         it comes down, but not to zero
//     judge_cycle       what the cycle has shown, in this order:
//       has_settled       the vertex stays where it is; then
//         may_touch_zero      its extremum is close to zero, and |g| has been seen to grow again: a candidate, which
//                             the zero finder looks into. The next function
//         stays_clear_of_zero the series ends
//       nothing tried     all points lay outside: samples farther ahead (sample_ahead)
//       returns_to_event  the trials only find the event behind: samples farther ahead
//       else              refine: more samples where |g| turns; without any the series ends
//     end_series        a second series has the end of the interval among its samples; then the next function
//
// The procedure and its constants are those of the method, and belong together.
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
    // The same search as begin, for functions whose samples are all there.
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
    // Times span, the parabola through the samples is a2 u^2 + a1 u + a0, u counted from t on.
    struct Parabola {
        double t, span, a2, a1, a0;

        double discriminant() const { return a1 * a1 - 4.0 * a2 * a0; }
        // Of the two sums -a1 +- the root of the discriminant, the one in which nothing cancels.
        double larger_numerator() const
        {
            const double w = std::sqrt(std::fabs(discriminant()));
            return a1 > 0.0 ? -a1 - w : -a1 + w;
        }
    };

    // New samples
    bool samples_crowd(Integer k) const;
    bool needs_samples() const;
    AdamsRequest space_next();
    AdamsRequest probe();
    AdamsRequest take_probe(double value);
    void set_spacing(double spacing);
    AdamsRequest sample_next();
    AdamsRequest take_sample(double value);

    // One function
    AdamsRequest next_function();
    AdamsRequest go_on(EventStage stage, double value);
    void start_function();
    AdamsRequest cycle();
    bool fit_parabola();
    bool find_zeros(const Parabola& p);
    bool is_line(const Parabola& p) const
    {
        return !(std::fabs(p.larger_numerator()) < std::fabs(2.0 * p.a2) * i_.t_none);
    }
    void describe_shape(const Parabola& p);
    void count_samples_ahead();

    // Trials
    AdamsRequest choose_trials();
    AdamsRequest try_end_of_arch();
    AdamsRequest try_between_zeros();
    AdamsRequest try_minimum();
    AdamsRequest take_vertex(double value);
    AdamsRequest look_beyond_dip();
    AdamsRequest try_around_vertex();
    AdamsRequest try_points(Integer configuration, std::initializer_list<double> points);
    AdamsRequest try_secants();
    void accept(double point, double shift);
    bool is_taken(double point) const;
    bool is_beside_last_event(double point) const;
    AdamsRequest next_trial();
    AdamsRequest take_trial(double value);

    // Verdicts
    AdamsRequest judge_cycle();
    bool has_settled(double shift);
    bool may_touch_zero() const { return d_.shallow && d_.refined; }
    bool stays_clear_of_zero() const { return !d_.shallow && !d_.real_zeros; }
    void record_candidate(double shift);
    bool returns_to_event();

    // What a cycle can do besides its trials
    AdamsRequest look_farther(double from, bool may_stop);
    AdamsRequest sample_ahead(bool forced);
    AdamsRequest refine();
    AdamsRequest refine_at(Integer slot, bool is_refined, std::initializer_list<double> points);
    AdamsRequest next_refinement();
    AdamsRequest end_cycle();
    AdamsRequest end_series();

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
    // Points beside a zero of the parabola, where the value should show the sign that g has there. Where t is negative,
    // or decreases, "after" and "before" change places; that costs some values at most.
    double just_after(double zero) const { return zero * (1.0 + i_.eps_78); }
    double just_before(double zero) const { return zero * (1.0 - i_.eps_78); }

    // Where the function has been examined up to; distances ahead count from here.
    double origin() const { return e_.t_left[d_.k]; }
    double ahead(double t) const { return (t - origin()) * i_.t_dir; }
    double distance_to_end() const { return std::fabs(origin() - s_.tend); }
    // What a difference of times at the vertex is small beside. Near t = 0 the interval gives the measure.
    double size_of_time() const { return std::max(std::fabs(d_.vertex), distance_to_end()); }
    bool lies_inside(double t) const { return ahead(t) > 0.0 && x_.is_before(t, s_.tend); }
    bool is_last_root(Integer k) const { return k == x_.out.index - 1; }
    bool is_root_before(Integer k) const { return k == i_.prev_index - 1; }
    bool had_event_lately() const { return is_last_root(d_.k) || is_root_before(d_.k); }

    const EventContext& x_;  // the search as a whole
    const EventArrays& e_;   // each function's values
    Xel_Adams_Events& i_;    // kept from step to step
    Xel_Adams_Scan& s_;      // of the search in this step
    Xel_Adams_Dips& d_;      // of the function in question
};

}  // namespace xel::ode
