using System.Numerics;

namespace Corvane.Game.Town;

public sealed partial class FigurantPool
{
    private void SendHomeWhoShould()
    {
        if (_settings is { AmbientPedestrians: false })
        {
            DespawnAll();
        }

        Vector3? player = _players?.PlayerTransform?.Position;
        if (player != null)
        {
            NoteTheWay(player.Value);
        }

        for (int i = _out.Count - 1; i >= 0; i--)
        {
            AmbientNPC person = _out[i].Person;
            if (player == null || person.IsStranded || (HasReasonToGo(_out[i], player.Value) && _sight?.Sees(person.Transform.Position) != true))
            {
                SendHome(i);
            }
        }
    }

    private bool HasReasonToGo(in Figurant figurant, Vector3 player)
    {
        AmbientNPC person = figurant.Person;
        Vector3 from = person.IsPinned ? player : Eye ?? player;
        return Vector3.Distance(person.Transform.Position, from) > (person.IsPinned ? config!.pinnedHideRadius : config!.figurantCullDistance)
            || (!person.IsPinned && !IsWorthwhile(person.Transform.Position, from))
            || (!person.IsPinned && IsLeftBehind(person.Transform.Position))
            || person.IsLost
            || Count > config.MostAt(Period)
            || !config.figurantTemplateVariants[figurant.Variant].IsOutAt(Period)
            || person.PinnedAnchor is { IsGangOwned: true };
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
        if (!person.Object.IsDestroyed)
        {
            person.Object.SetActive(false);
        }
    }
}
