using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Town.Crowd;

/// <summary>Where two stand and talk. The one in slot A speaks; they take turns by changing slots, not places.</summary>
public sealed class ChatAnchor : AmbientAnchorBase
{
    public Transform? slotA;
    public Transform? slotB;
    public string[] chatAnimNamesSpeaker = ["Chat_Speaker_1", "Chat_Speaker_2"];
    public string[] chatAnimNamesListener = ["Chat_Listener_1", "Chat_Listener_2"];

    private AmbientNPC? _occupantA;
    private AmbientNPC? _opener;
    private AmbientNPC? _occupantB;

    /// <summary>Where each of them stands, whoever speaks: a newcomer gets the place that is left.</summary>
    private Transform? _placeA;
    private Transform? _placeB;

    /// <summary>When the first one came; -1 while slot A is empty.</summary>
    public float SlotAClaimTime { get; private set; } = -1f;

    public override AmbientNPCState Activity => AmbientNPCState.Chat;

    public override int SlotCount => 2;

    public override int FewestTogether => 2;

    public override bool IsWaitingForCompany => IsFree && !IsEmpty;

    public override bool IsFree => _occupantA == null || _occupantB == null;

    public override bool IsEmpty => _occupantA == null && _occupantB == null;

    public bool IsFull => !IsFree;

    public override Vector3 AnchorPosition =>
        slotA != null && slotB != null ? (slotA.Position + slotB.Position) * 0.5f : (slotA ?? slotB ?? Transform).Position;

    public override bool TryClaim(AmbientNPC? npc)
    {
        if (npc == null || _occupantA == npc || _occupantB == npc)
        {
            return false;
        }

        if (_occupantA == null)
        {
            _occupantA = npc;
            _placeA = _occupantB != null && _placeB == slotA ? slotB : slotA;
            SlotAClaimTime = (float)Time.Now;
            return true;
        }

        if (_occupantB == null)
        {
            _occupantB = npc;
            _placeB = _placeA == slotB ? slotA : slotB;
            return true;
        }

        return false;
    }

    public override void Release(AmbientNPC npc)
    {
        if (_occupantA == npc)
        {
            _occupantA = null;
            SlotAClaimTime = -1f;
        }

        if (_occupantB == npc)
        {
            _occupantB = null;
        }
    }

    public bool IsSpeaker(AmbientNPC npc) => _occupantA == npc;

    public override Transform? PlaceOf(AmbientNPC npc) => GetSlotTransform(npc);

    public override float StaySeconds(AmbientFigurantConfigSO config) =>
        IsFull ? Host.Chance.Between(config.chatDurationMin, config.chatDurationMax) : config.chatPairWindow;

    /// <summary>They take turns at the beat of the one who spoke first.</summary>
    public override AnchorAct NextAct(AmbientNPC npc, AmbientFigurantConfigSO config, bool isFirst)
    {
        if (isFirst)
        {
            _opener = IsSpeaker(npc) ? npc : _opener;
        }
        else if (npc == _opener && IsFull)
        {
            SwapSpeakerListener();
        }

        bool speaks = IsSpeaker(npc);
        string[] clips = speaks ? chatAnimNamesSpeaker : chatAnimNamesListener;
        return new AnchorAct(clips.Length > 0 ? Host.Chance.Pick(clips) : null, Host.Chance.Between(config.chatTurnDurationMin, config.chatTurnDurationMax), speaks);
    }

    public Transform? GetSlotTransform(AmbientNPC npc) => _occupantA == npc ? _placeA : _occupantB == npc ? _placeB : null;

    public override AmbientNPC? PartnerOf(AmbientNPC npc) => _occupantA == npc ? _occupantB : _occupantB == npc ? _occupantA : null;

    public void SwapSpeakerListener() => (_occupantA, _occupantB, _placeA, _placeB) = (_occupantB, _occupantA, _placeB, _placeA);
}
