using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Staging;

/// <summary>Which picture a line gets: the first rule that fits.</summary>
internal sealed class ShotRules
{
    /// <summary>So many lines after the last picture of both comes another.</summary>
    private const int LongSinceTwo = 4;

    /// <summary>So many pictures of a single face may follow each other; the next one steps back.</summary>
    private const int MostFaces = 2;

    private bool _hasBegun, _hasShownBoth;
    private int _sinceTwo, _faces;
    private string _pair = "";

    public string Last { get; private set; } = "";

    /// <param name="looksAtHand">The speaker looks at something in his hand.</param>
    /// <param name="seesThing">Somebody silent looks at a thing.</param>
    /// <param name="pair">Who speaks to whom, in either direction.</param>
    /// <param name="isNear">Whether those two fit into one picture.</param>
    /// <param name="answers">Somebody else has just asked the speaker something.</param>
    public string Choose(TalkRow row, bool looksAtHand = false, bool seesThing = false, string pair = "", bool isNear = true, bool answers = false)
    {
        bool isNewPair = pair.Length > 0 && _pair.Length > 0 && pair != _pair;
        string shot = row.Shot.Length > 0 ? row.Shot
            : row.KeepsShot && Last.Length > 0 ? Last
            : row.Kind == TalkRowKind.Ask ? "answers"
            : row.Kind == TalkRowKind.See && seesThing ? "thing"
            : !_hasBegun ? "wide"
            : looksAtHand ? "thing"
            : row.IsTurn ? "close"
            : row.Speaker.Look == "all" || row.Others.Count > 1 ? "group"
            : answers ? "single"
            : isNear && (isNewPair || _sinceTwo > LongSinceTwo) ? "two"
            : "over";
        if (row.Shot.Length == 0 && !row.KeepsShot && (shot is "over" or "single") && _faces >= MostFaces)
        {
            // Left, right, left, right: by turns both of them, and the speaker from head to knee.
            _hasShownBoth = isNear && !_hasShownBoth;
            shot = _hasShownBoth ? "two" : "alone";
        }

        _hasBegun |= row.Kind == TalkRowKind.Say || shot == "wide";
        _sinceTwo = shot is "two" or "both" or "wide" ? 0 : _sinceTwo + 1;
        _pair = pair.Length > 0 ? pair : _pair;
        return Last = shot;
    }

    /// <summary>Tells what was shown in the end: a line may have two pictures, and another one than was wished for.</summary>
    public void Showed(string picture) => _faces = picture is "over" or "single" or "close" or "near" or "answers" ? _faces + 1 : 0;
}
