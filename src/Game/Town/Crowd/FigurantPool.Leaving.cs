/*
 * Takes people off the streets and puts them back in the pool's stock. OnFrame runs
 * SendHomeWhoShould every half second; it asks HasReasonToGo about those in _out, and SendHome
 * moves whoever leaves to _inactive and his variant to _queue. A reason alone isn't enough: he
 * must also stay unseen for a while, timed by his own MayGoAt.
 */
using System.Numerics;
using Corvane.Game.Core;

namespace Corvane.Game.Town.Crowd;

public sealed partial class FigurantPool
{
    /// <summary>Whoever passes behind a van comes out again: only after so many seconds out of sight may he be gone.</summary>
    private const double SecondsUnseen = 1.0;

    /// <summary>
    /// The ray for a roof starts 2 above the anchor and runs 7 further up, so cover more than 9
    /// above it keeps nobody dry.
    /// </summary>
    private const float AboveHeads = 2f, HighestRoof = 7f;

    private bool _isShortOfKeepers;

    private void SendHomeWhoShould()
    {
        // With the setting off walkers vanish at once, even in view; whoever is pinned stays and
        // is judged below.
        if (!_settings.AmbientPedestrians)
        {
            DespawnAll();
        }

        Vector3? player = _players.PlayerTransform?.Position;
        if (player != null)
        {
            NoteTheWay(player.Value);
        }

        _isShortOfKeepers = KeepersOut >= MostKeepers;
        // Backwards, because SendHome removes the entry at i and shifts those after it.
        for (int i = _out.Count - 1; i >= 0; i--)
        {
            AmbientNPC person = _out[i].Person;
            // Neither case waits to be out of sight.
            if (player == null || person.IsStranded)
            {
                SendHome(i);
            }
            else if (!HasReasonToGo(_out[i], player.Value) || _sight.Sees(person.Transform.Position))
            {
                person.MayGoAt = double.PositiveInfinity;
            }
            else if (Time.Now >= person.MayGoAt)
            {
                SendHome(i);
            }
            else
            {
                // Min keeps the first deadline: unseen at 10.0 he may go at 11.0, and the pass at
                // 10.5 doesn't move that to 11.5. Being seen in between starts the wait afresh.
                person.MayGoAt = Math.Min(person.MayGoAt, Time.Now + SecondsUnseen);
            }
        }
    }

    /// <summary>There are fewer keepers than shops: one far off, or left behind, leaves his counter for one near the player.</summary>
    private bool IsNeededElsewhere(AmbientNPC person, Vector3 player) => person.PinnedAnchor is PoseAnchor { isStall: true }
        && (IsLeftBehind(person.Transform.Position, false) || (_isShortOfKeepers && Vector3.Distance(person.Transform.Position, player) > BackRoomDistance));

    /// <summary>Whoever sits or plays under the open sky doesn't stay there in the rain.</summary>
    private bool IsGettingWet(AmbientAnchorBase? anchor) => _weather.IsRaining && anchor is { } place && anchor is not PoseAnchor { isStall: true }
        && !Host.Physics.Ray(place.AnchorPosition + Vector3.UnitY * AboveHeads, Vector3.UnitY, HighestRoof, Layers.Cover, out _);

    /// <summary>
    /// Count is read anew for each person, so a surplus stops being a reason as soon as enough have
    /// left.
    /// </summary>
    private bool HasReasonToGo(in Figurant figurant, Vector3 player)
    {
        AmbientNPC person = figurant.Person;
        Vector3 from = person.IsPinned ? player : Eye ?? player;
        return Vector3.Distance(person.Transform.Position, from) > (person.IsPinned ? config!.pinnedHideRadius : config!.figurantCullDistance)
            || (!person.IsPinned && !IsWorthwhile(person.Transform.Position, from))
            || (person.PinnedAnchor is not PoseAnchor { isStall: true } && IsLeftBehind(person.Transform.Position, person.IsPinned))
            || person.IsLost
            || Count > (person.PinnedAnchor is PoseAnchor { isStall: true } ? config.MostAt(Period) : Most)
            || IsGettingWet(person.PinnedAnchor)
            || IsInTheWay(person.PinnedAnchor)
            || (person.PinnedAnchor is not PoseAnchor { person.Length: > 0 } && _questWorld.Shows(config.figurantTemplateVariants[figurant.Variant].person))
            || !config.figurantTemplateVariants[figurant.Variant].IsOutAt(Period)
            || person.PinnedAnchor is { IsGangOwned: true }
            || (person.PinnedAnchor is { } place && IsShut(place))
            || IsNeededElsewhere(person, player);
    }

    private void SendHome(int index)
    {
        (AmbientNPC person, int variant) = _out[index];
        _out.RemoveAt(index);
        _queue.Add(variant);
        _inactive.Add(person);
        if (person.IsPinned)
        {
            RestingCount--;
        }

        person.Despawn();
        // OnDisable comes through here too, when the object may already be destroyed.
        if (!person.Object.IsDestroyed)
        {
            person.Object.SetActive(false);
        }
    }
}
