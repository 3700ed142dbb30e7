using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Staging;

/// <content>How a fight begins and how a boss comes in: always the same few pictures, which the player can cut short.</content>
public sealed partial class TalkStage
{
    /// <summary>How long both are seen before the opponent speaks.</summary>
    private const float DuelTime = 1.2f;

    /// <summary>Nobody holds up a podium.</summary>
    private const float LargestInHands = 0.6f;

    private StageActor? _opponent;
    private string? _ownThing;
    private float _untilOpponent;
    private TalkKind _kind;

    protected override void OnFrame()
    {
        Glide();
        GoNearer();
        if (IsOn && _untilOpponent > 0f && (_untilOpponent -= Time.FrameTime) <= 0f && _opponent is { IsDestroyed: false } opponent)
        {
            Take("low", opponent);
        }
    }

    /// <summary>A boss never walks in: he has been there.</summary>
    private void PlanOpening(TalkScript talk)
    {
        (_kind, _untilOpponent, _ownThing) = (talk.Kind, 0f, null);
        _opponent = talk.Kind == TalkKind.Scene ? null : _actors.Find(actor => actor.Transform != _players.PlayerTransform);
        _opponent?.Hide(talk.Kind == TalkKind.Boss);
    }

    /// <summary>What is read before he comes lies in his hands already: of him one sees no more.</summary>
    private bool ShowInHands(StageActor opponent, string thing)
    {
        _ownThing = opponent.Thing;
        opponent.SetThing(thing, true);
        if (opponent is not { HoldsThing: true, ThingSize: < LargestInHands })
        {
            PutBack(opponent);
            return false;
        }

        opponent.Hide(false);
        LookAt(opponent, thing);
        Take("thing", opponent);
        return true;
    }

    private void PutBack(StageActor opponent)
    {
        if (_ownThing != null)
        {
            opponent.SetThing(_ownThing.Length > 0 ? _ownThing : "-");
            (opponent.Partner, _ownThing) = (_actors.Find(actor => actor != opponent), null);
        }
    }

    /// <returns>Whether the opening has a picture of its own for this line.</returns>
    private bool TakeOpening(TalkRow row)
    {
        if (_kind == TalkKind.Scene || _opponent is not { IsDestroyed: false } opponent || _talk!.Views.ContainsKey(row.Shot))
        {
            return false;
        }

        StageActor? player = _actors.Find(actor => actor != opponent);
        if (_kind == TalkKind.Boss)
        {
            if (row.Kind == TalkRowKind.Text && ShowInHands(opponent, row.Who))
            {
                return true;
            }

            PutBack(opponent);
            bool isHis = row.Kind == TalkRowKind.Say && row.Who == opponent.Person;
            // Where he stands on his place in a view of it, he stays there while it is read.
            opponent.Hide(!isHis && Picture != "hero" && (_view == null || !_viewShowsSet));
            if (_view != null && !isHis)
            {
                // What was chosen by hand tells who he is until he speaks.
                return true;
            }

            Take(isHis || Picture == "hero" ? "hero" : "back", isHis ? opponent : player);
        }
        else if (Picture.Length == 0)
        {
            _untilOpponent = DuelTime;
            Take("duel", opponent);
        }
        else
        {
            Take("low", opponent);
        }

        return true;
    }
}
