/*
 * Chooses one option for each product so that lines are short and seldom cross, and assigns marks
 * to places at the least total effort. An Untangling changes the choices of its caller in place:
 * Settle improves them one by one or by swapping two places, and Run then shakes them up a little
 * and keeps what turns out better. Efforts and crossings are remembered, so each change of a
 * choice has to end in Changed. AssignPlaces is independent of this and solves its task exactly.
 */
#include "editor/equipment/placing/Untangling.h"

#include <random>

namespace {

class Untangling
{
public:
    explicit Untangling(QList<RouteChoice> &products) : m_products(products)
    {
        for (const RouteChoice &product : products) {
            // All options get consecutive numbers. Products with 3 and 2 options start at 0 and 3,
            // which makes 5 options and a table of 25 pairs.
            m_first.push_back(m_count);
            m_count += size_t(product.options.size());
            // Places count from 0 and -1 means none, so the list ends with the highest place that
            // occurs.
            for (const RouteChoice::Option &option : product.options)
                m_takers.resize(std::max(m_takers.size(), size_t(option.place + 1)));
        }
        m_crossings.resize(m_count * m_count, unknown);
        Changed();
    }
    int Run(int most)
    {
        Settle();
        // What no single change makes better, a few at once may.
        constexpr int tries = 20, changes = 2;
        std::minstd_rand random; // the same each time
        const auto oneOf = [&](qsizetype count) { return qsizetype(random() % size_t(count)); };
        int least = EffortOfAll();
        // Tries go on only while the effort is less than about five quarters of what is wanted:
        // for 1000 up to 1249. Dividing both sides instead of multiplying keeps a very large limit
        // from overflowing.
        for (int i = 0; i < tries && !m_products.isEmpty() && least / 5 < most / 4; ++i) {
            const QList<int> before = GetChosen();
            for (int n = 0; n < changes; ++n) {
                const qsizetype product = oneOf(m_products.size());
                // Makes the change even if it is worse, to get out of a state that no single step
                // improves. It may come to nothing if the place is taken and its owner can't swap.
                TryOption(product, int(oneOf(m_products[product].options.size())), true);
            }
            Settle();
            if (const int effort = EffortOfAll(); effort < least)
                least = effort;
            else
                SetChosen(before);
        }
        return least;
    }

private:
    void Settle()
    {
        constexpr int mostRounds = 12;
        // Each accepted change lowers the sum of all routes with each crossing counted once, so
        // the rounds can't go in circles. The limit only bounds the time.
        for (int round = 0; round < mostRounds && Improve(); ++round) {
        }
    }
    QList<int> GetChosen() const
    {
        QList<int> chosen;
        for (const RouteChoice &product : m_products)
            chosen += product.chosen;
        return chosen;
    }
    void SetChosen(const QList<int> &chosen)
    {
        for (qsizetype i = 0; i < chosen.size(); ++i)
            m_products[i].chosen = chosen[i];
        Changed();
    }
    // Drops the efforts of all, not just of the changed one, because each contains crossings with
    // the others. The table of crossings stays valid, as it belongs to options and not to choices.
    // Returns true so that TryOption can end with it.
    bool Changed()
    {
        m_now.fill(unknown, m_products.size());
        std::ranges::fill(m_takers, -1);
        for (qsizetype i = 0; i < m_products.size(); ++i)
            if (const int place = m_products[i].Place(); place >= 0)
                m_takers[size_t(place)] = i;
        return true;
    }
    int EffortNow(qsizetype product)
    {
        if (m_now[product] == unknown)
            m_now[product] = Effort(product);
        return m_now[product];
    }
    int CrossingsOf(qsizetype product, qsizetype other) const
    {
        const auto indexOf = [&](qsizetype i) { return m_first[size_t(i)] + size_t(m_products[i].chosen); };
        // The lower product gives the row, so that both orders share a cell. In the example of 3
        // and 2 options, the last of each are the numbers 2 and 4, thus cell 2 * 5 + 4 = 14.
        qint8 &known = m_crossings[indexOf(std::min(product, other)) * m_count + indexOf(std::max(product, other))];
        if (known == unknown)
            known = qint8(CountCrossings(m_products[product].Route(), m_products[other].Route()));
        return known;
    }
    int EffortOfAll()
    {
        int all = 0; // crossings count for both lines, as they do when one is changed
        for (qsizetype i = 0; i < m_products.size(); ++i)
            all += EffortNow(i);
        return all;
    }
    // Reckons from the choices at this moment, also while TryOption has only set them on trial.
    // The exception keeps crossings between two products from counting twice when their efforts
    // are added.
    int Effort(qsizetype product, qsizetype except = -1) const
    {
        int effort = m_products[product].Route().effort;
        for (qsizetype other = 0; other < m_products.size(); ++other)
            if (other != product && other != except)
                effort += crossingEffort * CrossingsOf(product, other);
        return effort;
    }
    bool Improve()
    {
        bool better = false;
        for (qsizetype i = 0; i < m_products.size(); ++i)
            for (int option = 0; option < m_products[i].options.size(); ++option)
                better |= TryOption(i, option);
        return better;
    }
    // Keeps the rule that two products don't share a place: whoever wants a taken one must swap
    // with its owner. Returns whether a change was made; if not, the choices are as before.
    bool TryOption(qsizetype product, int option, bool anyway = false)
    {
        RouteChoice &own = m_products[product];
        const int place = own.options[option].place, left = own.Place(), before = own.chosen;
        const int alone = own.options[option].route.effort;
        if (option == before)
            return false;
        // Nobody has to give way if the place stays the same or the option needs none.
        const qsizetype taker = place == left || place < 0 ? -1 : m_takers[size_t(place)];
        if (taker < 0) {
            const int effort = EffortNow(product);
            // Crossings can only add to the route, so an option that costs too much by itself
            // needn't be counted.
            if (!anyway && alone >= effort)
                return false;
            own.chosen = option;
            if (anyway || Effort(product) < effort)
                return Changed();
            own.chosen = before;
            return false;
        }
        RouteChoice &other = m_products[taker];
        const int otherBefore = other.chosen;
        // What both cost together, with the crossings between them once.
        const int effort = EffortNow(product) + EffortNow(taker) - crossingEffort * CrossingsOf(product, taker);
        own.chosen = option;
        for (int i = 0; i < other.options.size(); ++i) {
            // The owner can only go where this product leaves. If both cost 800 together, options
            // of 200 and 650 are dropped at once, while 200 and 550 still have to prove themselves
            // with their crossings.
            if (other.options[i].place != left || (!anyway && alone + other.options[i].route.effort >= effort))
                continue;
            other.chosen = i;
            if (anyway || Effort(product) + Effort(taker, product) < effort)
                return Changed();
        }
        own.chosen = before;
        other.chosen = otherBefore;
        return false;
    }

    static constexpr qint8 unknown = -1;
    QList<RouteChoice> &m_products;
    QList<int> m_now;                // the efforts of all, once somebody asked
    std::vector<qsizetype> m_takers; // of all places; -1: none
    std::vector<size_t> m_first;     // of all options, by product
    size_t m_count = 0;
    mutable std::vector<qint8> m_crossings; // between any two options, once somebody asked
};

} // namespace

int Untangle(QList<RouteChoice> &products, int wanted)
{
    constexpr int most = 40; // lines of more cross anyway, and it would take long
    // Beyond the limit the choices stay as they came, and the 0 says nothing about their
    // crossings.
    return products.size() <= most ? Untangling(products).Run(wanted) : 0;
}

// One mark after the other gets a place; those before it make room along the cheapest chain of changes, which the
// prices of marks and places find (the Hungarian method). Row and column 0 stand for none.
QList<int> AssignPlaces(const QList<QList<int>> &efforts)
{
    if (efforts.isEmpty())
        return {};
    // Each row must have the same length and there must be at least as many places as marks,
    // because the search below ends only at a free place.
    const size_t marks = size_t(efforts.size()), count = size_t(efforts.first().size());
    constexpr qint64 far = std::numeric_limits<qint64>::max();
    std::vector<qint64> markPrice(marks + 1), placePrice(count + 1);
    std::vector<size_t> taker(count + 1), before(count + 1); // of a place: the mark that has it; the place it came from
    for (size_t mark = 1; mark <= marks; ++mark) {
        // Place 0 holds the new mark for a while, so that the chain of changes has a beginning.
        taker[0] = mark;
        size_t place = 0;
        std::vector<qint64> least(count + 1, far);
        std::vector<bool> seen(count + 1);
        do {
            seen[place] = true;
            const size_t from = taker[place];
            qint64 step = far;
            size_t next = 0;
            for (size_t j = 1; j <= count; ++j) {
                if (seen[j])
                    continue;
                // What the step costs beyond the two prices. For a mark and the place it has, this
                // is zero.
                const qint64 cost = efforts[qsizetype(from - 1)][qsizetype(j - 1)] - markPrice[from] - placePrice[j];
                if (cost < least[j]) {
                    least[j] = cost;
                    before[j] = place;
                }
                if (least[j] < step) {
                    // The nearest place not yet seen is the next to look at; if it is taken, its
                    // owner has to be asked where else it could go.
                    step = least[j];
                    next = j;
                }
            }
            for (size_t j = 0; j <= count; ++j) {
                if (seen[j]) {
                    // Shifts the prices so that the next place costs nothing extra, while pairs
                    // already made stay at zero.
                    markPrice[taker[j]] += step;
                    placePrice[j] -= step;
                } else {
                    least[j] -= step;
                }
            }
            place = next;
        } while (taker[place] != 0);
        // Walks back from the free place and passes each mark on by one. With efforts {1, 2} and
        // {1, 5}, mark 1 first takes place 1; then mark 2 gets it and mark 1 moves to place 2, for
        // 3 in all instead of 6. The result is {1, 0}.
        for (; place != 0; place = before[place])
            taker[place] = taker[before[place]];
    }
    QList<int> result(efforts.size());
    // Starts at 1, since place 0 still holds the last mark, and counts from 0 again for the
    // caller.
    for (size_t place = 1; place <= count; ++place)
        if (taker[place] != 0)
            result[qsizetype(taker[place] - 1)] = int(place - 1);
    return result;
}
